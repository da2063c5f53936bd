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

/** `hasHeadings` finds the sheet that is meant by its first row. */
type ReadFile = (
  file: File | null,
  tooLarge: string,
  hasHeadings: (headings: string[]) => boolean,
) => Promise<string[][]>
interface ImportPreview {
  token: string
  /** `otherName`: the file calls the person so, who is another one by the number: taken over only when people tick it. */
  rows: { row: number; valid: boolean; otherName?: string }[]
}

/**
 * Rows on their way out of a spreadsheet: read, judged by the server, chosen, and taken over exactly as chosen. `ImportDialog` is
 * their dialog, `ImportRows` shows them.
 */
export function useTableImport<Body extends object, Preview extends ImportPreview, Answer>(options: {
  /** Of the dialog, which closes once they are taken over. */
  open: Ref<boolean>
  /** Where the rows come from and what they are: once it changes, nothing is known of them any more. */
  source: object
  /** The rows, and whatever goes with them. `readFile` answers the texts of a file's cells, row by row. */
  read: (readFile: ReadFile) => Promise<Body>
  ask: (body: Body) => Promise<Preview>
  /** Gets the same once more, with what was chosen. */
  apply: (body: Body & { token: string; selected_rows: number[] }) => Promise<Answer>
  template: () => Promise<Blob>
  templateName: string
  /** The dialog has gone without success, and what the page shows may no longer be what the server has. */
  tellOutdated: () => unknown
}) {
  let asked: Body
  /** Of the workbook, those that aren't read. */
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
    /** For every input; also while the dialog closes. */
    isLocked: computed(() => busy.value || !options.open.value),
    error: computed(() => reading.error.value || applying.error.value || template.error.value),
    /** A colleague has changed what the rows are for. */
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

  /** `tell` comes once the dialog has gone. */
  async function apply(tell: (answer: Answer) => unknown) {
    const shown = preview.value
    if (!shown || !chosen.value.size) return
    reading.reset()
    // In the table's order, whatever was ticked last: the same choice is the same request after a lost answer.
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

/** Not every row has a cell for each column: holes are empty texts, too. */
export const cellTexts = (row: SheetRow) => Array.from(row, (cell) => cell?.text ?? '')

/** The name in the file, where it is not the one that belongs to the number. */
export const otherNameOf = (known: string | undefined, given: string | undefined) =>
  known && given?.trim() && plainName(known) !== plainName(given) ? given.trim() : undefined

/**
 * Where several rows are about the same, the last one would win unseen: none of them is taken over, and each names another. `what`
 * is the same in them, with its particle.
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
