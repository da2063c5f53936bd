/*
 * Checks the organizer's engine, its worker runner and its input rules without a browser or a real
 * worker. PDFs are made on the fly with the PDF library, passed through inspectPdf or
 * buildOrganizedPdf, and loaded again to compare page widths and angles. Worker jobs run against a
 * fake object whose onmessage the tests call by hand. Refusals are matched by a fragment of the
 * Korean message, so rewording a message can break a test.
 */
import { PDFDocument, PDFName, degrees } from '@cantoo/pdf-lib'
import { describe, expect, it, vi } from 'vitest'
import { buildOrganizedPdf, inspectPdf } from './engine'
import type { PdfPageEntry, PdfSource } from './messages'
import { parsePageSelection, pdfFileName, validateOrganizerFiles } from './options'
import { runPdfWorker } from './runPdfWorker'

const MEGABYTE = 1024 * 1024
type Bytes = Uint8Array<ArrayBuffer>

/**
 * Page n, counted from 0, is 200 + n wide, so a width in a result tells which source page it came
 * from. `change` edits the document before saving, and `options` overrides the save settings.
 */
async function pdf(pageCount: number, change: (document: PDFDocument) => unknown = () => {}, options = {}) {
  const document = await PDFDocument.create()
  for (let page = 0; page < pageCount; page++) document.addPage([200 + page, 300])
  await change(document)
  return (await document.save({ updateFieldAppearances: false, ...options })) as Bytes
}
/**
 * Used with object streams both off and on, since the protection must be noticed in either layout
 * of the file.
 */
const protect = (document: PDFDocument) => document.encrypt({ userPassword: 'a', ownerPassword: 'b' })
const source = (id: string, bytes: Bytes): PdfSource => ({ id, kind: 'pdf', bytes })
/** The bytes of a JPEG of 4 by 2 pixels that the PDF library reads. */
const jpeg = [255, 216, 255, 192, 0, 17, 8, 0, 2, 0, 4, 3, 1, 17, 0, 2, 17, 0, 3, 17, 0, 255, 217]
/**
 * The stated width and height are independent of the bytes, which stay a 4 by 2 JPEG. Page
 * orientation in the tests therefore follows from these fields.
 */
const photo = (id: string, width: number, height: number): PdfSource => ({
  id,
  kind: 'image',
  width,
  height,
  bytes: new Uint8Array(jpeg),
})
/**
 * The rotation is in quarter turns, so 1 adds 90 degrees.
 */
const entry = (sourceId: string, index: number, rotation = 0): PdfPageEntry => ({
  id: `${sourceId}:${index}`,
  sourceId,
  index,
  rotation,
  selected: true,
})

describe('inspecting', () => {
  // Each row makes its file lazily, inside its own test, and names a fragment of the expected
  // message. The rows sit just past a rule where it has a number, such as 101 pages or a side of
  // 20,001.
  it.each([
    ['no bytes', async () => new Uint8Array(), /20MB 이하/],
    ['another kind of file', async () => new TextEncoder().encode('hello'), /확장자만 바꾼/],
    ['a cut-off file', async () => (await pdf(3)).slice(0, 300), /읽지 못했습니다/],
    ['a protected file', () => pdf(1, protect, { useObjectStreams: false }), /암호나 보안 설정/],
    [
      'a protected file with packed objects',
      () => pdf(1, protect, { useObjectStreams: true }),
      /암호나 보안 설정/,
    ],
    ['101 pages', () => pdf(101), /1~100페이지/],
    ['a form', () => pdf(1, (document) => document.getForm().createTextField('a')), /입력칸이 있는/],
    [
      'a signature',
      () =>
        pdf(1, ({ context }) => {
          // A loose object with this field type is enough to be refused; no form or visible field
          // refers to it.
          context.register(context.obj({ FT: 'Sig' }))
        }),
      /전자서명이 있는/,
    ],
    [
      'an XFA form',
      () =>
        pdf(1, ({ catalog, context }) =>
          catalog.set(PDFName.of('AcroForm'), context.obj({ XFA: [], Fields: [] })),
        ),
      /입력칸이 있는/,
    ],
    ['a huge page', () => pdf(1, (document) => document.getPage(0).setSize(20_001, 10)), /크기나 방향/],
  ])('refuses %s', async (_, make, message) => expect(inspectPdf(await make())).rejects.toThrow(message))

  // Guards against refusing a file merely because it has a form dictionary: with an empty field
  // list it must pass.
  it('accepts an ordinary file, even with an empty form', async () => {
    const bytes = await pdf(2, ({ catalog, context }) =>
      catalog.set(PDFName.of('AcroForm'), context.obj({ Fields: [] })),
    )
    expect((await inspectPdf(bytes)).getPageCount()).toBe(2)
  })
})

describe('building', () => {
  it('orders and rotates the selected pages', async () => {
    // The last page starts at 270 degrees, so that the added turns have to wrap past a full
    // circle.
    const first = await pdf(3, (document) => document.getPage(2).setRotation(degrees(270)))
    const seen: number[] = []
    // The third source is a single byte that is no PDF. The build succeeds only if sources without
    // a chosen page are left unparsed.
    const bytes = await buildOrganizedPdf(
      [source('a', first), source('b', await pdf(1)), source('unused', new Uint8Array([1]))],
      [entry('a', 2, 2), entry('b', 0), entry('a', 0, 1)],
      ({ done }) => seen.push(done),
    )
    const result = await PDFDocument.load(bytes, { updateMetadata: false })
    // Widths show the order: 202 is the third page of the first file, then 200 of the second file,
    // then 200 of the first file's first page. The first angle is 270 + 2 × 90 = 450, which wraps
    // to 90.
    expect(result.getPages().map((page) => [page.getWidth(), page.getRotation().angle])).toEqual([
      [202, 90],
      [200, 0],
      [200, 90],
    ])
    // Progress is reported once for each finished page, counting from 1.
    expect([seen, result.getProducer(), result.getCreator()]).toEqual([
      [1, 2, 3],
      'Orvena',
      'Orvena PDF Organizer',
    ])
  })

  it('places photos on portrait or landscape pages between other pages', async () => {
    // The square photo covers the tie between the two orientations: equal sides must give a
    // portrait page.
    const [wide, tall] = [photo('wide', 2400, 1200), photo('tall', 100, 100)]
    const bytes = await buildOrganizedPdf(
      [wide, source('a', await pdf(1)), tall],
      [entry('tall', 0), entry('a', 0), entry('wide', 0, 1)],
    )
    const result = await PDFDocument.load(bytes, { updateMetadata: false })
    // 595.28 and 841.89 are the short and long sides of A4 in points, so the widths tell portrait
    // from landscape. The turn of the wide photo is stored as a page angle and leaves its width at
    // 841.89.
    expect(result.getPages().map((page) => [page.getWidth(), page.getRotation().angle])).toEqual([
      [595.28, 0],
      [200, 0],
      [841.89, 90],
    ])
  })

  // The one-byte sources are no PDFs, so the expected messages appear only if the lists are
  // checked before any file is parsed.
  it.each([
    ['nothing', [], [], /파일 수와 전체 용량/],
    ['no page', [source('a', new Uint8Array([1]))], [], /저장할 페이지/],
    ['one file twice', [0, 1].map(() => source('a', new Uint8Array([1]))), [entry('a', 0)], /파일 목록/],
    ['a page of no file', [source('a', new Uint8Array([1]))], [entry('b', 0)], /페이지와 회전/],
  ])('refuses %s', (_, sources, pages, message) =>
    expect(buildOrganizedPdf(sources, pages)).rejects.toThrow(message),
  )
})

describe('a job', () => {
  // Has just the two methods the runner calls. The runner itself assigns onmessage, which the
  // tests then call to play the worker's answer.
  const worker = () => ({ postMessage: vi.fn(), terminate: vi.fn() }) as unknown as Worker
  // The second round has no event and aborts instead, so it covers cancelling. The byte length at
  // the end would be 0 if the original buffer had been transferred.
  it("ends its worker after success and failure, and keeps the caller's bytes usable", async () => {
    const bytes = new Uint8Array([1, 2])
    for (const [event, message] of [
      [{ data: { error: '손상' } }, '손상'],
      [undefined, '취소됨'],
    ] as const) {
      const started = worker()
      const abort = new AbortController()
      const job = runPdfWorker({ type: 'inspect', bytes }, abort.signal, undefined, () => started)
      // Can be called at once because the runner sets its handlers synchronously, before it
      // returns the promise.
      if (event) started.onmessage!(event as MessageEvent)
      else abort.abort()
      await expect(job).rejects.toThrow(message)
      expect(started.terminate).toHaveBeenCalledOnce()
    }
    expect(bytes.length).toBe(2)
  })

  it('stops after 90 seconds, even if there is progress', async () => {
    vi.useFakeTimers()
    const started = worker()
    const job = runPdfWorker({ type: 'build', sources: [], pages: [] }, undefined, undefined, () => started)
    // Attached before the clock moves, so the rejection already has a handler when the timer
    // fires.
    const failed = expect(job).rejects.toThrow(/오래 걸리고/)
    vi.advanceTimersByTime(80_000)
    // Progress arrives at 80 seconds. If it restarted the limit, the 10 seconds that follow would
    // not end the job and the test would hang.
    started.onmessage!({ data: { progress: { done: 1, total: 2 } } } as MessageEvent)
    vi.advanceTimersByTime(10_000)
    await failed
  })
})

describe('what is typed and chosen', () => {
  // An array is the expected list of indexes from 0; a pattern is the expected refusal. All rows
  // use a document of 10 pages, so 11 is the first number out of range.
  it.each([
    ['1-3, 5', [0, 1, 2, 4]],
    ['4 - 6', [3, 4, 5]],
    ['3,1', [2, 0]],
    [' ', /선택할 페이지 번호/],
    ['1,,2', /1-3, 5처럼/],
    ['3-1', /1~10페이지 안에서/],
    ['11', /1~10페이지 안에서/],
    ['2, 1-3', /한 번만/],
  ])('reads the pages "%s"', (text, expected) => {
    if (Array.isArray(expected)) expect(parsePageSelection(text, 10)).toEqual(expected)
    else expect(() => parsePageSelection(text, 10)).toThrow(expected)
  })

  // A row without an expected name must be refused. The 80 and 81 character rows mark both sides
  // of the length limit.
  it.each([
    ['보고서.PDF', '보고서.pdf'],
    ['x.pdf.pdf', 'x.pdf.pdf'],
    ['가'.repeat(80), `${'가'.repeat(80)}.pdf`],
    ['가'.repeat(81), undefined],
    ['a/b', undefined],
    ['끝.', undefined],
  ])('names the file "%s"', (typed, expected) => {
    if (expected) expect(pdfFileName(typed)).toBe(expected)
    else expect(() => pdfFileName(typed)).toThrow(/특수문자 없이/)
  })

  const file = (name: string, type = '', size = 1) => ({ name, type, size })
  // The number is how many files are already present, each of size 1. Three files of 17 MB pass
  // the single limit but total 51 MB, which exceeds the limit of 50.
  it.each([
    ['merge', [file('SCAN.PDF')], 0, undefined],
    ['merge', [file('a.pdf', 'image/png')], 0, /PDF 파일을 선택/],
    ['merge', Array(6).fill(file('a.pdf')), 15, /20개까지/],
    ['extract', [file('a.pdf')], 1, /한 개씩/],
    ['images', [file('a.webp')], 0, /JPG·PNG/],
    ['merge', [file('a.pdf', '', 20 * MEGABYTE + 1)], 0, /a\.pdf: 20MB 이하/],
    ['merge', Array(3).fill(file('a.pdf', '', 17 * MEGABYTE)), 0, /50MB 이하/],
  ] as const)('checks files for %s', (mode, chosen, presentCount, message) => {
    // Wrapped in a function, so that expect can catch what it throws.
    const check = () => validateOrganizerFiles([...chosen], Array(presentCount).fill({ size: 1 }), mode)
    if (message) expect(check).toThrow(message)
    else expect(check).not.toThrow()
  })
})
