/*
 * Supplies the shared table import with what is specific to an event: building the request body
 * from a spreadsheet, previewing it on the server, and sending a body with `confirm: true` to
 * import. The reactive `source` is handed to the shared import and also returned for the caller to
 * fill in. The mode decides how the preview is checked: a result row is refused if its
 * participation id repeats, while a row of people gets the member's name to compare.
 */
import { reactive, type Ref } from 'vue'
import { listMemberOptions } from '@/api/members'
import { readIfPossible } from '@/core/readIfPossible'
import { otherNameOf, refuseRepeated, useTableImport } from '../../shared/useTableImport'
import { eventParticipationApi as api, type ImportBody } from '../api'
import { hasEntryHeadings, nameIn, numberIn, rowsByHeading } from '../importRows'
import type { ParticipationEvent } from '../records'

/** Imports participants or results from a spreadsheet. */
export function useEventImport(
  open: Ref<boolean>,
  code: string,
  event: () => ParticipationEvent,
  mayReadMembers: () => boolean,
  tellOutdated: () => unknown,
) {
  const source = reactive({
    mode: 'people' as ImportBody['mode'],
    file: null as File | null,
    external: false,
  })
  const reading = useTableImport({
    open,
    source,
    async read(readFile): Promise<ImportBody> {
      // Taken before the await, so a change of the choices while the file is being read can't mix
      // into this body.
      const { mode, file, external } = source
      const cells = await readFile(file, '가져올 파일은 5MB 이하로 선택해 주세요.', hasEntryHeadings)
      return { mode, revision: event().revision, rows: rowsByHeading(cells), external }
    },
    async ask(body) {
      // Look up the names of the member numbers: in another centre's file they may belong to other people.
      const isAboutPeople = body.mode === 'people' && mayReadMembers()
      // Without a member lookup the second answer is undefined, so `members` becomes an empty list
      // and each row's `member_name` stays undefined.
      const [answer, members = []] = await Promise.all([
        api.previewImport(code, event().id, body),
        isAboutPeople ? readIfPossible((signal) => listMemberOptions(code, signal)) : undefined,
      ])
      const entryOf = ({ source }: (typeof answer.rows)[number]) => source['참가ID']?.trim() ?? ''
      if (body.mode !== 'people') return { ...answer, rows: refuseRepeated(answer.rows, entryOf, '참가ID가') }
      // Keyed by text, because `numberIn` returns the number as text.
      const names = new Map(members.map(({ member_id, name }) => [String(member_id), name]))
      // The server adds repeated people only once, so their rows are allowed.
      const rows = answer.rows.map((row) => {
        const member_name = names.get(numberIn(row))
        return { ...row, member_name, otherName: otherNameOf(member_name, nameIn(row)) }
      })
      return { ...answer, rows }
    },
    apply: (body) => api.import(code, event().id, { ...body, confirm: true }),
    template: () => api.export(code, event().id, { format: 'xlsx', template: true }),
    templateName: '행사_참가_입력양식.xlsx',
    tellOutdated,
  })
  return { source, ...reading }
}
