import { defineComponent, h, reactive, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { request } from '@/api/request'
import { useRecordDialog } from '@/composables/useRecordDialog'
import { ClientError } from '@/utils/clientError'
import { listOf } from '@/utils/listOf'
import { consultations } from '../../../local-server/tables/consultations'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, fill, press, says } from '../../../tests/page'
import RecordDialog from './RecordDialog.vue'

const server = useLocalServer()

async function openDialog(refuse = () => {}) {
  await server.signIn()
  const open = ref(true)
  const told: string[] = []
  const form = reactive({
    content: '',
    member: null,
    prospect: null,
    status: '등록',
    scheduled_at: null,
    tag_ids: [],
  })
  const list = '/consultation/'
  await mountApp(
    defineComponent(() => {
      const record = useRecordDialog({
        open,
        source: form,
        begin: () => (form.content = ''),
        isComplete: () => !!form.content,
        async save(sent) {
          refuse()
          return request.post<object>('A1', list, sent)
        },
        creation: {
          sent: () => form,
          find: async () => listOf<object>(await request.get('A1', list, { params: { page_size: -1 } })),
        },
        success: '등록 완료',
        done: () => told.push('done'),
        outdated: () => told.push('outdated'),
      })
      const input = () =>
        h('input', {
          'aria-label': '내용',
          value: form.content,
          onInput: (event: Event) => (form.content = (event.target as HTMLInputElement).value),
        })
      return () => h(RecordDialog, { record, title: '상담 등록', saveLabel: '등록' }, { default: input })
    }),
  )
  await vi.waitFor(() => button('등록'))
  return { open, told, rows: () => server.world.rows(consultations, 'A1').rows.length }
}

it('asks before typed text is lost, and starts again at the next opening', async () => {
  const { open, told } = await openDialog()
  await fill('내용', '첫 상담')
  await press('취소')
  await press('계속 작성')
  expect(open.value).toBe(true)
  await press('취소')
  await press('나가기')
  expect(open.value).toBe(false)
  open.value = true
  await press('취소')
  expect([open.value, told]).toEqual([false, []])
})

it('keeps the input after a refusal, saves once, and tells the page after closing', async () => {
  const refuse = vi.fn(() => {
    throw new ClientError('지난 날짜입니다.')
  })
  const { open, told, rows } = await openDialog(refuse)
  const before = rows()
  await press('등록')
  expect(refuse).not.toHaveBeenCalled()
  await fill('내용', '첫 상담')
  await press('등록')
  await says('지난 날짜입니다.')
  expect([open.value, told]).toEqual([true, []])

  refuse.mockImplementation(() => undefined as never)
  const save = button('등록')
  save.click()
  save.click()
  await vi.waitFor(() => expect(told).toEqual(['done']))
  await says('등록 완료')
  expect(rows()).toBe(before + 1)
})

it('opens the record that a request without a response has created, or reports that the page may be outdated', async () => {
  const { open, told, rows } = await openDialog()
  const before = rows()
  const loseAnswer = async () => {
    server.world.faults.push({ route: 'POST /consultation/', lost: true })
    await fill('내용', '첫 상담')
    await press('등록')
    await says('이미 처리되었는지 확인한 뒤 다시 시도해 주세요.')
  }
  await loseAnswer()
  await press('등록')
  await press('등록된 내용 보기')
  await vi.waitFor(() => expect(told).toEqual(['done']))
  expect(rows()).toBe(before + 1)

  open.value = true
  await loseAnswer()
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => expect(told).toEqual(['done', 'outdated']))
})
