import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { ClientError } from '@/utils/clientError'
import { parseTable } from '@/utils/workbook/csv'
import { readTableFile } from '@/utils/workbook/readTableFile'
import { saveExtensionFile } from '../../shared/extensionClient'
import { useToolAction } from '../../shared/useToolAction'
import { gradeManagementApi as api } from '../api'
import { parseGradeImport } from '../gradeImport'
import type { GradeExam, GradeImportPreview, GradeImportRow } from '../records'

const LARGEST_FILE = 5 * 1024 * 1024
const UNREAD = '불러오지 못했습니다. 다시 시도해 주세요.'

/** Scores on their way out of a spreadsheet: read, judged by the server, chosen, and taken over exactly as chosen. */
export function useGradeImport(code: string, exam: GradeExam, initialPaste: string) {
  const source = reactive({
    method: 'paste' as 'paste' | 'file',
    pasted: initialPaste,
    file: null as File | null,
    reason: '',
  })
  /** What the preview is about; the confirming call repeats it. */
  let asked: { rows: GradeImportRow[]; reason: string } = { rows: [], reason: '' }
  const preview = shallowRef<GradeImportPreview>()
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
        asked = { rows: parseGradeImport(await readCells(), exam.subjects), reason: source.reason }
        return api.previewImport(code, exam.id, asked)
      },
      (answer) => {
        preview.value = answer
        chosen.value = new Set(answer.rows.flatMap(({ row, valid }) => (valid ? row : [])))
      },
    )
  }

  async function readCells(): Promise<string[][]> {
    if (source.method === 'paste') return parseTable(source.pasted, '\t')
    if (!source.file) throw new ClientError('파일을 선택해 주세요.')
    if (source.file.size > LARGEST_FILE) throw new ClientError('5MB 이하 파일을 선택해 주세요.')
    const rows = (await readTableFile(source.file)) ?? []
    // Not every sheet has a cell for each column: holes are empty texts, too.
    return rows.map((row) => Array.from(row, (cell) => cell?.text ?? ''))
  }

  async function apply(done: (message: string) => void) {
    const shown = preview.value
    if (!shown || !chosen.value.size) return
    reading.reset()
    // In the table's order, whatever was ticked last: the same choice is the same request after a lost answer.
    const selected_rows = shown.rows.flatMap(({ row }) => (chosen.value.has(row) ? row : []))
    await applying.act(
      () => api.import(code, exam.id, { ...asked, token: shown.token, apply: true, selected_rows }),
      ({ members, count }) =>
        done(`${members}명 · ${count}개 성적을 가져왔습니다. 내용을 확인하고 확정해 주세요.`),
    )
  }

  async function saveTemplate() {
    if (busy.value) return
    applying.reset()
    await reading.run(
      () => api.export(code, exam.id, { format: 'xlsx', template: true }),
      (file) => saveExtensionFile(file, '성적_입력양식.xlsx'),
    )
  }
}
