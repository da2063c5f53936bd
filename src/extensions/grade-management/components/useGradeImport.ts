/*
 * Connects the general table import to the grades of one exam. Pasted text or a file becomes
 * cells, the cells become rows for a server preview, and the same request body with `apply: true`
 * saves them. The names found in the table are kept between reading and preview, so that they can
 * be compared with the names the server knows.
 */
import { reactive, type Ref } from 'vue'
import { parseTable } from '@/utils/workbook/csv'
import { otherNameOf, refuseRepeated, useTableImport } from '../../shared/useTableImport'
import { gradeManagementApi as api } from '../api'
import { hasMemberNumbers, namesByNumber, parseGradeImport } from '../gradeImport'
import { subjectOfMember } from '../importRows'
import type { GradeExam } from '../records'

/** State of the import dialog: reads scores from a spreadsheet, previews them and saves the chosen rows. */
export function useGradeImport(
  open: Ref<boolean>,
  code: string,
  exam: GradeExam,
  initialPaste: string,
  tellOutdated: () => unknown,
) {
  const source = reactive({
    method: 'paste' as 'paste' | 'file',
    pasted: initialPaste,
    file: null as File | null,
    reason: '',
  })
  // Filled by `read` and used by `ask`, so a preview relies on the table that was read last.
  let names = new Map<string, string>()
  const reading = useTableImport({
    open,
    source,
    async read(readFile) {
      const { method, pasted, file, reason } = source
      // Pasted cells are split at tabs, which is how spreadsheets put copied cells on the
      // clipboard.
      const cells =
        method === 'paste'
          ? parseTable(pasted, '\t')
          : await readFile(file, '5MB 이하 파일을 선택해 주세요.', hasMemberNumbers)
      names = namesByNumber(cells)
      return { rows: parseGradeImport(cells, exam.subjects), reason }
    },
    async ask(body) {
      const answer = await api.previewImport(code, exam.id, body)
      const rows = answer.rows.map((row) => ({
        ...row,
        otherName: otherNameOf(row.member_name, names.get(row.source.member_number ?? '')),
      }))
      return { ...answer, rows: refuseRepeated(rows, subjectOfMember, '회원·과목이') }
    },
    apply: (body) => api.import(code, exam.id, { ...body, apply: true }),
    template: () => api.export(code, exam.id, { format: 'xlsx', template: true }),
    templateName: '성적_입력양식.xlsx',
    tellOutdated,
  })
  return {
    source,
    ...reading,
    // Must follow the spread, because it replaces the `apply` of `reading` with one that turns the
    // result into a message.
    apply: (tell: (message: string) => unknown) =>
      reading.apply(({ members, count }) =>
        tell(`${members}명 · ${count}개 성적을 가져왔습니다. 내용을 확인하고 확정해 주세요.`),
      ),
  }
}
