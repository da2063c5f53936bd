import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { ClientError } from '@/utils/clientError'
import { readTableFile } from '@/utils/workbook/readTableFile'
import { saveExtensionFile } from '../../shared/extensionClient'
import { useToolAction } from '../../shared/useToolAction'
import { eventParticipationApi as api, type ImportBody } from '../api'
import { rowsByHeading } from '../importRows'
import type { EventImportPreview, ParticipationEvent } from '../records'

const LARGEST_FILE = 5 * 1024 * 1024
const UNREAD = '불러오지 못했습니다. 다시 시도해 주세요.'

/** People or results on their way out of a spreadsheet: read, judged by the server, chosen, and taken over exactly as chosen. */
export function useEventImport(code: string, event: () => ParticipationEvent) {
  const source = reactive({
    mode: 'people' as ImportBody['mode'],
    file: null as File | null,
    external: false,
  })
  /** What the preview is about; the confirming call repeats it. */
  let asked: ImportBody
  const preview = shallowRef<EventImportPreview>()
  const chosen = shallowRef<ReadonlySet<number>>(new Set())
  const busy = ref(false)
  const reading = useWrite(UNREAD, { busy, uncertain: UNREAD })
  const applying = useToolAction({ busy })
  watch(source, discard, { flush: 'sync' })

  return {
    source,
    preview,
    chosen,
    busy,
    error: computed(() => reading.error.value || applying.error.value),
    isOutdated: applying.isOutdated,
    isStale: computed(() => [reading, applying].some(({ problem }) => problem.value === 'conflict')),
    check,
    apply,
    saveTemplate,
  }

  function discard() {
    preview.value = undefined
    chosen.value = new Set()
  }

  async function check() {
    if (busy.value) return
    applying.reset()
    discard()
    await reading.run(
      async () => {
        const { mode, external } = source
        asked = { mode, revision: event().revision, rows: await readRows(), external }
        return api.previewImport(code, event().id, asked)
      },
      (answer) => {
        preview.value = answer
        chosen.value = new Set(answer.rows.flatMap(({ row, valid }) => (valid ? row : [])))
      },
    )
  }

  async function readRows() {
    const { file } = source
    if (!file) throw new ClientError('파일을 선택해 주세요.')
    if (file.size > LARGEST_FILE) throw new ClientError('가져올 파일은 5MB 이하로 선택해 주세요.')
    const rows = (await readTableFile(file)) ?? []
    // Not every sheet has a cell for each column: holes are empty texts, too.
    return rowsByHeading(rows.map((row) => Array.from(row, (cell) => cell?.text ?? '')))
  }

  async function apply(done: () => void) {
    const shown = preview.value
    if (!shown || !chosen.value.size) return
    reading.reset()
    // In the table's order, whatever was ticked last: the same choice is the same request after a lost answer.
    const selected_rows = shown.rows.flatMap(({ row }) => (chosen.value.has(row) ? row : []))
    const body = { ...asked, confirm: true as const, token: shown.token, selected_rows }
    await applying.act(() => api.import(code, event().id, body), done)
    // It has to be looked through anew.
    if (applying.problem.value === 'conflict') discard()
  }

  async function saveTemplate() {
    if (busy.value) return
    applying.reset()
    await reading.run(
      () => api.export(code, event().id, { format: 'xlsx', template: true }),
      (file) => saveExtensionFile(file, '행사_참가_입력양식.xlsx'),
    )
  }
}
