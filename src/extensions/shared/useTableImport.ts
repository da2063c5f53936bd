import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { chooseSheet } from '@/components/shared/upload/chooseSheet'
import { useWrite } from '@/composables/useWrite'
import { ClientError } from '@/utils/clientError'
import { plainName } from '@/utils/personName'
import type { SheetRow } from '@/utils/workbook/readTableFile'
import { NO_ROWS } from './texts'
import { useToolFile } from './useToolFile'
import { useDialogAction } from '@/composables/useDialogAction'

const LARGEST_FILE = 5 * 1024 * 1024
const UNREAD = '불러오지 못했습니다. 다시 시도해 주세요.'

/** Returns the rows of the sheet whose first row satisfies `hasHeadings`. */
type ReadFile = (
  file: File | null,
  tooLarge: string,
  hasHeadings: (headings: string[]) => boolean,
) => Promise<string[][]>
interface ImportPreview {
  token: string
  /**
   * `otherName`: the name in the file, if the row's member number belongs to a member with another name. Such a row isn't
   * selected by default.
   */
  rows: { row: number; valid: boolean; otherName?: string }[]
}

/**
 * Imports rows of a spreadsheet: reads the file, has the server check the rows, and imports the selected
 * ones. Use it with `ImportDialog` and `ImportRows`.
 */
export function useTableImport<Body extends object, Preview extends ImportPreview, Answer>(options: {
  /** Open state of the dialog, which closes after the import. */
  open: Ref<boolean>
  /** The reactive fields of the dialog. A change discards the preview. */
  source: object
  /** Builds the request's body. `readFile` returns the texts of a file's cells, row by row. */
  read: (readFile: ReadFile) => Promise<Body>
  ask: (body: Body) => Promise<Preview>
  /** Imports the rows. The argument is the previewed request with the selected rows added. */
  apply: (body: Body & { token: string; selected_rows: number[] }) => Promise<Answer>
  template: () => Promise<Blob>
  templateName: string
  /** Called after the dialog was closed without success, if the page's data may be outdated. */
  tellOutdated: () => unknown
}) {
  let asked: Body
  /** Sheets of the workbook that aren't imported. */
  const otherSheets = shallowRef<string[]>([])
  const preview = shallowRef<Preview>()
  const chosen = shallowRef<ReadonlySet<number>>(new Set())
  const busy = ref(false)
  const reading = useWrite(UNREAD, { busy, uncertain: UNREAD })
  const applying = useDialogAction(options.open, options.tellOutdated, { busy })
  const template = useToolFile(undefined, undefined, busy)
  watch(options.source, discard, { flush: 'sync' })

  return {
    preview,
    chosen,
    otherSheets,
    busy,
    /** Disables every input, also while the dialog closes. */
    isLocked: computed(() => busy.value || !options.open.value),
    error: computed(() => reading.error.value || applying.error.value || template.error.value),
    /** A colleague has changed the record that the rows are for. */
    isStale: computed(() => [reading, applying].some(({ problem }) => problem.value === 'conflict')),
    check,
    apply,
    saveTemplate,
    afterLeave: applying.afterLeave,
  }

  function discard() {
    preview.value = undefined
    chosen.value = new Set()
    otherSheets.value = []
  }

  async function check() {
    if (busy.value) return
    applying.reset()
    template.reset()
    discard()
    await reading.run(
      async () => {
        asked = await options.read(readFile)
        const answer = await options.ask(asked)
        if (!answer.rows.length) throw new ClientError(NO_ROWS)
        return answer
      },
      (answer) => {
        preview.value = answer
        chosen.value = new Set(answer.rows.flatMap((one) => (one.valid && !one.otherName ? one.row : [])))
      },
    )
  }

  async function readFile(file: File | null, tooLarge: string, hasHeadings: (headings: string[]) => boolean) {
    if (!file) throw new ClientError('파일을 선택해 주세요.')
    if (file.size > LARGEST_FILE) throw new ClientError(tooLarge)
    const likenessOf = ([first = []]: SheetRow[]) => (hasHeadings(cellTexts(first)) ? Infinity : 0)
    const { rows = [], others } = await chooseSheet(file, likenessOf)
    otherSheets.value = others
    return rows.map(cellTexts)
  }

  /** `tell` is called after the dialog has closed. */
  async function apply(tell: (answer: Answer) => unknown) {
    const shown = preview.value
    if (!shown || !chosen.value.size) return
    reading.reset()
    // Sort by the table's order, so that a repeated request is identical however the rows were selected.
    const selected_rows = shown.rows.flatMap(({ row }) => (chosen.value.has(row) ? row : []))
    await applying.act(() => options.apply({ ...asked, token: shown.token, selected_rows }), tell)
  }

  async function saveTemplate() {
    if (busy.value) return
    applying.reset()
    reading.reset()
    await template.save(options.template, options.templateName)
  }
}

/** Returns the texts of a row's cells. Missing cells become empty texts. */
export const cellTexts = (row: SheetRow) => Array.from(row, (cell) => cell?.text ?? '')

/** Returns `given`, the name in the file, if it differs from `known`, the member's name. */
export const otherNameOf = (known: string | undefined, given: string | undefined) =>
  known && given?.trim() && plainName(known) !== plainName(given) ? given.trim() : undefined

/**
 * Marks rows with the same key, such as a member number, as invalid. Otherwise only the last of them would count. `what`: name
 * of the key in the error message, with its Korean particle.
 */
export function refuseRepeated<Row extends { row: number; valid: boolean; error?: string }>(
  rows: Row[],
  keyOf: (row: Row) => string,
  what: string,
) {
  const places = new Map<string, number[]>()
  for (const row of rows) places.set(keyOf(row), [...(places.get(keyOf(row)) ?? []), row.row])
  return rows.map((row) => {
    const other = keyOf(row) && places.get(keyOf(row))!.find((place) => place !== row.row)
    const error = `${other}행과 ${what} 같습니다. 파일에 한 행만 남겨 주세요.`
    return other && row.valid ? { ...row, valid: false, error } : row
  })
}
