import { nextTick, reactive, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { useBulkTargets } from '@/composables/useBulkTargets'
import { mountApp } from '../../../tests/mountApp'
import { useResultNotice, type ResultNoticePreview } from './useResultNotice'

const preview = (token: string): ResultNoticePreview => ({
  token,
  message: '',
  receivers: [],
  blocked: [],
  phones: [],
})

it('shows the preview of the current choice, even if it changed while an earlier preview was loading', async () => {
  const answers: (() => void)[] = []
  const payload = reactive({ kind: 'result' })
  const ask = vi.fn(
    ({ kind }: { kind: string }) =>
      new Promise<ResultNoticePreview>((done) => answers.push(() => done(preview(kind)))),
  )
  let notice!: ReturnType<typeof useResultNotice>
  await mountApp({
    setup() {
      notice = useResultNotice({
        open: ref(true),
        chosen: useBulkTargets({ rows: [{ id: 1, name: '정하린', number: '' }], toPerson: (row) => row }),
        payload: () => ({ ...payload }),
        ask,
        send: async () => {},
        sent: () => {},
        outdated: () => {},
      })
      return () => null
    },
  })
  payload.kind = 'reminder'
  await nextTick()
  answers[0]!()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  expect(notice.preview.value).toBeUndefined()
  answers[1]!()
  await vi.waitFor(() => expect(notice.preview.value?.token).toBe('reminder'))
  expect(notice.canSend.value).toBe(false)
})
