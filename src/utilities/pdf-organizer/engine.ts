/*
 * Builds one PDF from chosen pages of several PDFs and JPEG photos. inspectPdf decides which PDFs
 * are accepted, and runs again on every PDF source used in a build. buildOrganizedPdf checks the
 * totals, lets pagesOf prepare the pages source by source, and keeps them in a map by entry id.
 * Only then does it add them to the result, because the order of the page list can mix the
 * sources. Refusals are ClientErrors with a message for the user.
 */
import { PDFDict, PDFDocument, PDFName, PDFPage, degrees } from '@cantoo/pdf-lib'
import { ClientError } from '@/utils/clientError'
import type { PdfPageEntry, PdfProgress, PdfSource } from './messages'

const MEGABYTE = 1024 * 1024
const LARGEST_PDF = 20 * MEGABYTE
const LARGEST_BUILD = 50 * MEGABYTE
const MOST_PAGES = 100
const MOST_SOURCES = 20
const LONGEST_PAGE = 20_000
const LONGEST_PHOTO = 2400
const A4 = [595.28, 841.89] as const
const MARGIN = 24

/**
 * TypeScript doesn't narrow types after a call to an arrow function declared like this, so callers
 * write `return refuse(...)` where later lines depend on the check.
 */
const refuse = (message: string): never => {
  throw new ClientError(message)
}
const isWhole = (value: unknown, lowest: number, highest: number) =>
  Number.isInteger(value) && (value as number) >= lowest && (value as number) <= highest

/** Loads a PDF. Rejects protected, signed and fillable files, which would lose data. */
export async function inspectPdf(bytes: unknown) {
  if (!(bytes instanceof Uint8Array) || !bytes.length || bytes.length > LARGEST_PDF)
    return refuse('20MB 이하의 PDF 파일을 선택해 주세요.')
  // latin1 maps every byte to a character, so binary data can't make the decoding fail. The marker
  // may come after other bytes, as long as it lies within the first 1024.
  if (!new TextDecoder('latin1').decode(bytes.subarray(0, 1024)).includes('%PDF-'))
    return refuse('PDF 형식을 확인해 주세요. 파일 확장자만 바꾼 문서는 읽을 수 없습니다.')
  const document = await load(bytes)
  // Signatures are checked before forms: a signature field is a form field too, and would
  // otherwise get the message about fillable forms.
  refuseSignatures(document)
  refuseForms(document)
  if (!isWhole(document.getPageCount(), 1, MOST_PAGES)) refuse('1~100페이지의 PDF를 선택해 주세요.')
  if (!document.getPages().every(isOrdinary)) refuse('이 PDF의 페이지 크기나 방향을 지원하지 않습니다.')
  return document
}

const UNREADABLE = 'PDF를 읽지 못했습니다. 손상되지 않은 다른 파일을 선택해 주세요.'
const PROTECTED = '암호나 보안 설정이 있는 PDF는 지원하지 않습니다.'

async function load(bytes: Uint8Array) {
  let document: PDFDocument
  try {
    document = await PDFDocument.load(bytes, { updateMetadata: false, throwOnInvalidObject: true })
  } catch {
    // The first load also throws for encrypted files, so a second, more lenient one finds out
    // which message fits.
    return refuse((await isProtected(bytes)) ? PROTECTED : UNREADABLE)
  }
  if (document.isEncrypted) refuse(PROTECTED)
  // The trailer's Root must resolve to a dictionary, since the form check and the page list depend
  // on the catalog.
  if (!(document.context.lookup(document.context.trailerInfo.Root) instanceof PDFDict)) refuse(UNREADABLE)
  return document
}

/** Ignores encryption while loading: otherwise an encrypted file looks damaged. */
async function isProtected(bytes: Uint8Array) {
  try {
    const options = { updateMetadata: false, ignoreEncryption: true }
    return (await PDFDocument.load(bytes, options)).isEncrypted
  } catch (cause) {
    // If even the lenient load fails, the wording of its error decides.
    return /encrypt|password/i.test(String(cause))
  }
}

/**
 * Looks for signature dictionaries (Type) and signature fields (FT), so a field that is still
 * unsigned counts as well. Comparing with === works because PDFName.of returns the same object for
 * the same name.
 */
function refuseSignatures({ context }: PDFDocument) {
  const signature = PDFName.of('Sig')
  const isSigned = context
    .enumerateIndirectObjects()
    .some(
      ([, object]) =>
        object instanceof PDFDict && ['Type', 'FT'].some((key) => object.get(PDFName.of(key)) === signature),
    )
  if (isSigned) refuse('전자서명이 있는 PDF는 정리할 수 없습니다. 서명된 원본을 사용해 주세요.')
}

/** Rejects fillable forms. Checks for XFA first, because `getForm` removes it. */
function refuseForms(document: PDFDocument) {
  // Reads the catalog directly, because getForm would create a form in a document that has none. A
  // form without fields or XFA is accepted.
  const form = document.catalog.lookup(PDFName.of('AcroForm'))
  if (!(form instanceof PDFDict)) return
  if (form.has(PDFName.of('XFA')) || document.getForm().getFields().length)
    refuse('입력칸이 있는 PDF 양식은 지원하지 않습니다. 원본을 보관하고 인쇄용 PDF를 선택해 주세요.')
}

/**
 * Rotations of -90 or 450 degrees pass and 45 doesn't. The size is that of the crop box, the part
 * that viewers show.
 */
function isOrdinary(page: PDFPage) {
  const { width, height } = page.getCropBox()
  return (
    [width, height].every((side) => Number.isFinite(side) && side > 0 && side <= LONGEST_PAGE) &&
    page.getRotation().angle % 90 === 0
  )
}

/** Returns a new PDF with the selected pages of all sources. */
export async function buildOrganizedPdf(
  sources: PdfSource[] = [],
  pages: PdfPageEntry[] = [],
  report: (progress: PdfProgress) => void = () => {},
) {
  const size = sources.reduce((sum, { bytes }) => sum + bytes.length, 0)
  if (!isWhole(sources.length, 1, MOST_SOURCES) || size > LARGEST_BUILD)
    refuse('파일 수와 전체 용량을 줄여 주세요.')
  if (!isWhole(pages.length, 1, MOST_PAGES)) refuse('저장할 페이지를 1~100개 선택해 주세요.')
  // Page entries refer to a source by its id, so two sources with one id would both claim the same
  // entries.
  if (new Set(sources.map(({ id }) => id)).size < sources.length) refuse('파일 목록을 다시 확인해 주세요.')

  const result = await PDFDocument.create()
  const ready = new Map<string, PDFPage>()
  for (const source of sources) {
    const entries = pages.filter(({ sourceId }) => sourceId === source.id)
    // A source without selected pages isn't opened at all, so its content can't make the build
    // fail.
    if (!entries.length) continue
    const made = await pagesOf(source, entries, result)
    // pagesOf answers in the order of entries, so the position links each prepared page with its
    // entry.
    entries.forEach(({ id }, position) => ready.set(id, made[position]!))
  }

  pages.forEach(({ id, rotation }, position) => {
    const page = ready.get(id)
    if (!page || !isWhole(rotation, 0, 3)) return refuse('선택한 페이지와 회전 방향을 확인해 주세요.')
    // Once used, an id is gone, so a second entry with the same id finds no page and is refused.
    ready.delete(id)
    // rotation counts quarter turns on top of the page's own angle: 270 degrees and 2 turns make
    // 450, which becomes 90.
    page.setRotation(degrees((page.getRotation().angle + rotation * 90) % 360))
    result.addPage(page)
    // The last report arrives before saving, which can still end in a refusal.
    report({ done: position + 1, total: pages.length })
  })
  result.setProducer('Orvena')
  result.setCreator('Orvena PDF Organizer')
  const bytes = await result.save({ addDefaultPage: false, updateFieldAppearances: false })
  // The size of the result is known only after saving, so the limit on the sources can't replace
  // this check.
  if (bytes.length > LARGEST_BUILD) refuse('결과가 50MB를 넘습니다. 파일이나 페이지 수를 줄여 주세요.')
  return bytes as Uint8Array<ArrayBuffer>
}

async function pagesOf(source: PdfSource, entries: PdfPageEntry[], result: PDFDocument) {
  if (source.kind === 'pdf') {
    const document = await inspectPdf(source.bytes)
    const indexes = entries.map(({ index }) => index)
    // Indexes start at 0: a document with 5 pages accepts 0 to 4.
    if (!indexes.every((index) => isWhole(index, 0, document.getPageCount() - 1)))
      refuse('선택한 페이지 번호를 확인해 주세요.')
    return result.copyPages(document, indexes)
  }
  if (source.kind !== 'image') return refuse('지원하는 파일 형식을 확인해 주세요.')
  const page = await photoPage(source, result)
  return entries.map(() => page)
}

/** Creates a page for a photo. The caller adds it to the document in the right order. */
async function photoPage({ bytes, width, height }: PdfSource, result: PDFDocument) {
  if (!isWhole(width, 1, LONGEST_PHOTO) || !isWhole(height, 1, LONGEST_PHOTO))
    refuse('사진 크기를 확인해 주세요.')
  const photo = await result.embedJpg(bytes)
  // Only a photo wider than it is high gets a landscape page; a square one stays upright.
  const [pageWidth, pageHeight] = width! > height! ? [A4[1], A4[0]] : A4
  // The smaller ratio keeps the whole photo inside the margins. For 2400 by 1200 pixels on a
  // landscape page the ratios are about 0.331 and 0.456, so it is drawn about 794 by 397 points.
  // Small photos are enlarged in the same way.
  const scale = Math.min((pageWidth - 2 * MARGIN) / photo.width, (pageHeight - 2 * MARGIN) / photo.height)
  const size = { width: photo.width * scale, height: photo.height * scale }
  const page = PDFPage.create(result)
  page.setSize(pageWidth, pageHeight)
  page.drawImage(photo, { x: (pageWidth - size.width) / 2, y: (pageHeight - size.height) / 2, ...size })
  return page
}
