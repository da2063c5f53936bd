import { beforeEach, expect, it, vi } from 'vitest'
import { exportableColumns, rowCells } from './tableCells'
import { downloadTableWorkbook } from './tableWorkbook'
import { readTable } from './workbook/readTable'

const column = (accessorKey: string, more = {}) => ({ accessorKey, header: accessorKey, ...more })

it('offers the columns that a file can hold', () => {
  const columns = [
    column('name'),
    column('face', { cellType: 'photo' as const }),
    column('tick', { cellType: 'select' as const }),
    column('edit', { cellType: 'actions' as const }),
    column('created', { sortOnly: true }),
  ]
  expect(exportableColumns(columns).map(({ accessorKey }) => accessorKey)).toEqual(['name'])
})

const time = (text: string) => ({ time: new Date(`${text}Z`) })

it.each<[string, object, unknown]>([
  ['text', { text: '=1+1' }, '=1+1'],
  ['number', { number: 15000 }, 15000],
  ['no number', { number: NaN }, ''],
  ['flag', { paid: true }, '예'],
  ['flag', { paid: false }, '아니오'],
  ['date', { date: '2026-03-02' }, new Date('2026-03-02')],
  ['date of a screen', { date: '2026.03.02' }, new Date('2026-03-02')],
  ['date that is none', { date: '2026-02-31' }, '2026-02-31'],
  ['period', { period: '2026-03-02 ~ 2026-03-04' }, '2026-03-02 ~ 2026-03-04'],
  ["moment of the server's clock", { moment: '2026-12-30T19:00:00.000Z' }, time('2026-12-31T04:00')],
  ['time of a screen', { time: '2026. 3. 2. 14:05' }, time('2026-03-02T14:05')],
  ['tags', { tags: [{ name: '초급' }, null, { id: 1 }, { label: '선수반' }] }, '초급, 선수반'],
  ['nested.name', { nested: { name: '김하늘' } }, '김하늘'],
  ['nested.name', { nested: null }, ''],
])('writes a %s as one cell', (key, row, cell) => {
  const accessorKey = key.includes('.') ? key : Object.keys(row)[0]!
  expect(rowCells(row, [column(accessorKey)])).toEqual([cell])
})

it.each([150_000, '150000', '150,000원'])('writes the amount %s as a number', (total) => {
  expect(rowCells({ total }, [{ ...column('total'), cellType: 'amount' }])).toEqual([{ amount: 150_000 }])
})

/**
 * Files that were passed to the browser's download. Other object URLs, such as those of pictures from an earlier test, are left
 * out.
 */
const saved: { name: string; file: Blob }[] = []
beforeEach(() => {
  saved.length = 0
  FakeWorker.last = undefined
  let file: Blob
  vi.spyOn(URL, 'createObjectURL').mockImplementation((given) => {
    file = given as Blob
    return 'blob:file'
  })
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push({ name: this.download, file })
  })
})

it('saves a small list at once', async () => {
  const columns = [{ accessorKey: 'id', header: '번호' }, column('name', { exportValue: () => '김하늘' })]
  await downloadTableWorkbook({ filename: '회원/3:1', columns, rows: [{ id: 7 }] })
  const bytes = new Uint8Array(await saved[0]!.file.arrayBuffer())
  expect(readTable(bytes)!.map((row) => row.map((cell) => cell?.value))).toEqual([
    ['번호', 'name'],
    [7, '김하늘'],
  ])
  expect(saved[0]!.name).toBe('회원_3_1.xlsx')
})

const CHANGED = '조회 조건이 변경되었습니다. 다시 다운로드해 주세요.'
it('saves nothing if the list has changed meanwhile, or without a column', async () => {
  const request = { columns: [column('id')], rows: [{ id: 1 }] }
  await expect(downloadTableWorkbook({ ...request, canDownload: () => false })).rejects.toThrow(CHANGED)
  await expect(
    downloadTableWorkbook({ ...request, columns: [column('photo', { cellType: 'photo' })] }),
  ).rejects.toThrow('다운로드할 항목을 선택해 주세요.')
  expect(saved).toEqual([])
})

it.each<[string, (worker: FakeWorker) => void, string | undefined]>([
  ['an answer', (worker) => worker.onmessage({ data: { bytes: new ArrayBuffer(8) } }), undefined],
  ['a reason', (worker) => worker.onmessage({ data: { error: '줄여 주세요.' } }), '줄여 주세요.'],
  ['nonsense', (worker) => worker.onmessage({ data: null }), '엑셀 응답을 확인하지 못했습니다.'],
  ['no start', (worker) => worker.onerror(), '엑셀 생성을 시작하지 못했습니다.'],
  ['a changed list', () => (isSame = false), CHANGED],
  ['silence', () => vi.advanceTimersByTime(90_000), '엑셀 생성이 오래 걸립니다.'],
])('writes a large list in a worker, which ends with %s', async (_case, act, failure) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] })
  vi.stubGlobal('Worker', FakeWorker)
  isSame = true
  const rows = Array.from({ length: 20_000 }, (_, id) => ({ id }))
  const download = downloadTableWorkbook({ columns: [column('id')], rows, canDownload: () => isSame }).then(
    () => undefined,
    (error) => error.message,
  )
  await vi.waitFor(() => expect(FakeWorker.last?.table).toHaveLength(20_001), { interval: 1 })
  const worker = FakeWorker.last!
  act(worker)
  await vi.advanceTimersByTimeAsync(100)
  expect(await download).toEqual(failure && expect.stringContaining(failure))
  expect([worker.isRunning, saved.length]).toEqual([false, failure ? 0 : 1])
})

let isSame = true
class FakeWorker {
  static last?: FakeWorker
  table: unknown[] = []
  isRunning = true
  onmessage = (_event: { data: unknown }) => {}
  onerror = () => {}
  constructor() {
    FakeWorker.last = this
  }
  postMessage(rows: unknown[] | { firstRows: unknown[] }) {
    this.table.push(...('firstRows' in rows ? rows.firstRows : rows))
  }
  terminate() {
    this.isRunning = false
  }
}
