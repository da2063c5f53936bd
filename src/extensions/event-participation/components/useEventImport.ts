import { reactive, type Ref } from 'vue'
import { readImportFile, refuseRepeated, useTableImport } from '../../shared/useTableImport'
import { eventParticipationApi as api, type ImportBody } from '../api'
import { rowsByHeading } from '../importRows'
import type { ParticipationEvent } from '../records'

/** People or results out of a spreadsheet. */
export function useEventImport(
  open: Ref<boolean>,
  code: string,
  event: () => ParticipationEvent,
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
    async read(): Promise<ImportBody> {
      const { mode, file, external } = source
      const cells = await readImportFile(file, '가져올 파일은 5MB 이하로 선택해 주세요.')
      return { mode, revision: event().revision, rows: rowsByHeading(cells), external }
    },
    async ask(body) {
      const answer = await api.previewImport(code, event().id, body)
      const entryOf = ({ source }: (typeof answer.rows)[number]) => source['참가ID']?.trim() ?? ''
      // People who stand there twice are added once.
      return body.mode === 'people'
        ? answer
        : { ...answer, rows: refuseRepeated(answer.rows, entryOf, '참가ID가') }
    },
    apply: (body) => api.import(code, event().id, { ...body, confirm: true }),
    template: () => api.export(code, event().id, { format: 'xlsx', template: true }),
    templateName: '행사_참가_입력양식.xlsx',
    tellOutdated,
  })
  return { source, ...reading }
}
