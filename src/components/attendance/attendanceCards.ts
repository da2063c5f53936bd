import { isCardNumber, type CardNumber } from '@/api/cardNumber'
import type { Member, MemberKey } from '@/api/members'
import { ClientError } from '@/utils/clientError'
import { fileNamePart, saveFile } from '@/utils/download'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

/** A member with the data for a card. The kiosk reads the member number from the card's code. */
export type CardMember = Pick<Member, 'name' | 'member_id'> & { id: MemberKey }
export type CardFormat = 'qr' | 'barcode'

/** Pixels of a card in the format of a bank card. */
const CARD = { width: 1000, height: 630 }
const QR_SIDE = 348
const BARCODE = {
  format: 'CODE128',
  width: 5,
  height: 190,
  marginLeft: 50,
  marginRight: 50,
  marginTop: 20,
  marginBottom: 12,
  displayValue: false,
}
const NUMBER_FONT = '900 64px "Arial Black", sans-serif'
const CODE_TO_NUMBER = 4
/** Height of the number below the code on a compact card, in pixels. */
const COMPACT_NUMBER = 100

/** Returns the member number as printed, or null if the member can't have a card. */
export function attendanceCardNumber(member: { member_id?: CardNumber }) {
  const number = String(member.member_id ?? '').trim()
  return isCardNumber(number) ? number : null
}

export function attendanceCardFileName(member: CardMember, format: CardFormat) {
  const name = fileNamePart(member.name || applyCurrentMemberTitle('회원'))
  return `${name.slice(0, 50)}_${attendanceCardNumber(member)}_${format}.png`
}

/** Returns a card as the data URL of a PNG. `compact` leaves out the space around the code and its number. */
export async function renderAttendanceCard(
  member: CardMember,
  format: CardFormat = 'qr',
  { compact = false } = {},
) {
  const number = attendanceCardNumber(member)
  if (!number) throw new ClientError(applyCurrentMemberTitle('회원번호를 확인해 주세요.'))
  const code = await drawCode(number, format)
  const canvas = document.createElement('canvas')
  Object.assign(canvas, compact ? { width: code.width, height: code.height + COMPACT_NUMBER } : CARD)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)

  context.font = NUMBER_FONT
  context.textAlign = 'center'
  const { actualBoundingBoxAscent: ascent, actualBoundingBoxDescent: descent } = context.measureText(number)
  const top = Math.round((canvas.height - code.height - CODE_TO_NUMBER - ascent - descent) / 2)
  // Draw on whole pixels: otherwise the bars blur.
  context.drawImage(code, Math.round((canvas.width - code.width) / 2), top)
  context.fillStyle = '#000'
  context.fillText(number, canvas.width / 2, top + code.height + CODE_TO_NUMBER + ascent)
  return canvas.toDataURL('image/png')
}

async function drawCode(number: string, format: CardFormat) {
  if (format === 'qr') return (await import('@/utils/qrCode')).drawQrCode(number, QR_SIDE).canvas
  if (format !== 'barcode') throw new ClientError('지원하지 않는 카드 형식입니다.')
  const { default: drawBarcode } = await import('jsbarcode')
  const canvas = document.createElement('canvas')
  drawBarcode(canvas, number, BARCODE)
  return canvas
}

/** Cards of several members, in the same order. */
export interface CardBatch {
  members: CardMember[]
  format: CardFormat
  images: string[]
}

/** Returns one card as an image file, or several as a ZIP archive. */
export async function packAttendanceCards({ members, format, images }: CardBatch) {
  const files = await Promise.all(
    images.map(async (image, index) => ({
      name: attendanceCardFileName(members[index]!, format),
      contents: new Uint8Array(await (await fetch(image)).arrayBuffer()),
    })),
  )
  if (files.length === 1) return files[0]!
  const { zipSync } = await import('fflate')
  const entries = files.map(({ name, contents }, index) => [
    `${String(index + 1).padStart(3, '0')}_${name}`,
    contents,
  ])
  // No compression: PNGs don't get smaller.
  return {
    name: `출석카드_${format}_${files.length}명.zip`,
    contents: zipSync(Object.fromEntries(entries), { level: 0 }),
  }
}

/** Saves a file. On phones, returns its name in the documents folder. */
export const downloadAttendanceCardFile = (contents: BlobPart, filename: string) =>
  saveFile(
    new Blob([contents], { type: filename.endsWith('.zip') ? 'application/zip' : 'image/png' }),
    filename,
  )

const CARDS_ON_SHEET = 10
const LONGEST_PRINT = 5 * 60_000
/** Ten cards of the size of a bank card fill an A4 page. */
const SHEET = `<!doctype html><html lang="ko"><title>출석카드</title><style>
  @page { size: A4; margin: 10mm }
  body { margin: 0 }
  section {
    display: grid; grid-template-columns: repeat(2, 85.6mm); grid-auto-rows: 54mm; gap: 1mm 5mm;
    justify-content: center; break-after: page;
  }
  section:last-child { break-after: auto }
  img { width: 85.6mm; height: 54mm; break-inside: avoid }
</style>`

/** Opens the print dialog for the cards only. Resolves when printing has started or was cancelled. */
export async function printAttendanceCards(
  images: string[],
  { isCancelled = () => false }: { isCancelled?: () => boolean } = {},
) {
  if (isCancelled()) return
  const frame = document.createElement('iframe')
  Object.assign(frame, { title: '출석카드 인쇄', srcdoc: SHEET })
  frame.style.cssText = 'position: fixed; left: -10000px; top: 0; width: 210mm; height: 297mm; border: 0'
  try {
    await new Promise((loaded) => {
      frame.addEventListener('load', loaded, { once: true })
      document.body.append(frame)
    })
    const view = frame.contentWindow!
    await layOut(view.document, images)
    if (isCancelled()) return frame.remove()
    view.addEventListener('afterprint', () => frame.remove())
    setTimeout(() => frame.remove(), LONGEST_PRINT)
    view.focus()
    view.print()
  } catch (error) {
    frame.remove()
    throw error
  }
}

/** Adds the cards to the print page. Resolves when all images have loaded. */
async function layOut(page: Document, images: string[]) {
  for (let first = 0; first < images.length; first += CARDS_ON_SHEET) {
    const sheet = page.createElement('section')
    for (const src of images.slice(first, first + CARDS_ON_SHEET))
      sheet.append(Object.assign(page.createElement('img'), { src, alt: '출석카드' }))
    page.body.append(sheet)
  }
  await Promise.all([...page.images].map((image) => image.decode()))
}
