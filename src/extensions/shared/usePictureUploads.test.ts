import { flushPromises } from '@vue/test-utils'
import { effectScope, ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { usePictureUploads, type UploadCall } from './usePictureUploads'

const file = (name: string) => new File([name], name)
function start(more: object = {}) {
  const work = ref(1)
  const arrived: string[] = []
  const calls: { name: string; call: UploadCall; answer: () => void }[] = []
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const uploads = scope.run(() =>
    usePictureUploads({
      owner: () => work.value,
      check(chosen) {
        if (chosen.name.endsWith('.txt')) throw new ClientError('사진을 선택해 주세요.')
      },
      send: ({ name }, call) =>
        new Promise<string>((resolve, refuse) => {
          call.signal.addEventListener('abort', () => refuse(call.signal.reason as Error))
          calls.push({ name, call, answer: () => resolve(name) })
        }),
      done: (name) => arrived.push(name),
      stopped: '멈췄습니다.',
      ...more,
    }),
  )!
  const answer = () => (calls.at(-1)!.answer(), flushPromises())
  return { uploads, work, arrived, calls, answer }
}

it('uploads one picture at a time, and says why a file is refused', async () => {
  const { uploads, arrived, calls, answer } = start()
  uploads.choose(file('글.txt'))
  expect([calls.length, uploads.error.value]).toEqual([0, '사진을 선택해 주세요.'])
  uploads.choose(file('1.png'))
  uploads.choose(file('2.png'))
  await answer()
  expect([arrived, uploads.file.value, uploads.error.value]).toEqual([['1.png'], undefined, ''])
})

it('keeps a picture whose upload was stopped for another try', async () => {
  const { uploads, arrived, calls, answer } = start({ waits: true })
  uploads.choose(file('1.png'))
  expect(calls).toHaveLength(0)
  void uploads.upload()
  uploads.stop()
  await flushPromises()
  expect([uploads.error.value, uploads.file.value?.name]).toEqual(['멈췄습니다.', '1.png'])
  void uploads.upload()
  await answer()
  expect(arrived).toEqual(['1.png'])
})

it('stops uploading when another record is opened', async () => {
  const { uploads, work, arrived, calls, answer } = start()
  uploads.choose(file('1.png'))
  work.value = 2
  expect(calls[0]!.call.signal.aborted).toBe(true)
  await answer()
  expect([arrived, uploads.file.value, uploads.error.value]).toEqual([[], undefined, ''])
})
