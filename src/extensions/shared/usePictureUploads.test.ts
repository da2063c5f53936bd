import { flushPromises } from '@vue/test-utils'
import { effectScope, ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { usePictureUploads, type UploadCall } from './usePictureUploads'

const file = (name: string) => new File([name], name, { lastModified: 1 })
function start(more: object = {}) {
  const work = ref(1)
  const arrived: string[] = []
  const calls: { name: string; call: UploadCall; answer: () => void; refuse: (cause: Error) => void }[] = []
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const uploads = scope.run(() =>
    usePictureUploads({
      owner: () => work.value,
      several: true,
      room: () => 3 - arrived.length,
      full: '세 개까지 추가할 수 있습니다.',
      check(chosen) {
        if (chosen.name.endsWith('.txt')) throw new ClientError('사진을 선택해 주세요.')
      },
      send: ({ name }, call) =>
        new Promise<string>((resolve, refuse) => {
          call.signal.addEventListener('abort', () => refuse(call.signal.reason as Error))
          calls.push({ name, call, answer: () => resolve(name), refuse })
        }),
      done: (name) => arrived.push(name),
      stopped: '멈췄습니다.',
      ...more,
    }),
  )!
  const answer = () => (calls.at(-1)!.answer(), flushPromises())
  return { uploads, work, arrived, calls, answer }
}
const namesOf = (files: File[]) => files.map(({ name }) => name)

it('uploads several files in turn, and names the one that was rejected', async () => {
  const { uploads, arrived, calls, answer } = start()
  uploads.choose([file('1.png'), file('글.txt'), file('1.png'), file('2.png')])
  expect(namesOf(uploads.files.value)).toEqual(['1.png', '2.png'])
  expect(calls).toHaveLength(1)
  await answer()
  await answer()
  expect(arrived).toEqual(['1.png', '2.png'])
  expect([uploads.phase.value, uploads.error.value]).toEqual([undefined, '글.txt: 사진을 선택해 주세요.'])

  uploads.choose([file('3.png'), file('4.png')])
  await answer()
  expect([arrived.length, uploads.error.value]).toEqual([3, '세 개까지 추가할 수 있습니다.'])
})

it('continues after a stop with the files that have not been uploaded', async () => {
  const { uploads, arrived, calls, answer } = start({ waits: true })
  uploads.choose([file('1.png'), file('2.png')])
  expect(calls).toHaveLength(0)
  void uploads.upload()
  await answer()
  uploads.stop()
  await flushPromises()
  expect([uploads.error.value, namesOf(uploads.files.value)]).toEqual(['멈췄습니다.', ['2.png']])
  const hasArrived = uploads.upload()
  await answer()
  expect(await hasArrived).toBe(true)
  expect(arrived).toEqual(['1.png', '2.png'])
  expect(calls.map(({ name }) => name)).toEqual(['1.png', '2.png', '2.png'])
})

it('stops uploading when another record is opened', async () => {
  const { uploads, work, arrived, calls, answer } = start()
  uploads.choose([file('1.png'), file('2.png')])
  work.value = 2
  expect(calls[0]!.call.signal.aborted).toBe(true)
  await answer()
  expect([arrived, uploads.files.value, uploads.error.value, calls.length]).toEqual([[], [], '', 1])
})
