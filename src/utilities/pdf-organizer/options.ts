/*
 * Limits and input checks for the organizer, used before files are read, when typed page numbers
 * are applied and before a PDF is built. Each function keeps no state and throws a ClientError at
 * the first broken rule, and useOrganizer shows that error's message to the user. The limits are
 * shared by both sides of a check: files already in the workspace count together with newly chosen
 * ones.
 */
import { ClientError } from '@/utils/clientError'

export type OrganizerMode = 'merge' | 'extract' | 'images'
export const PDF_ORGANIZER_MODES: { value: OrganizerMode; label: string }[] = [
  { value: 'merge', label: 'PDF 합치기' },
  { value: 'extract', label: '페이지 추출' },
  { value: 'images', label: '사진을 PDF로' },
]

const MEGABYTE = 1024 * 1024
const LARGEST_FILE = 20 * MEGABYTE
const LARGEST_TOTAL = 50 * MEGABYTE
const MOST_FILES = 20
export const MOST_PAGES = 100

/**
 * The empty type is accepted because browsers leave it blank when they can't tell the kind of a
 * file; the extension then decides.
 */
const PHOTOS = { name: /\.(jpe?g|png)$/i, types: ['', 'image/jpeg', 'image/png'] }
const PDFS = { name: /\.pdf$/i, types: ['', 'application/pdf'] }
export const ONLY_PHOTOS = 'JPG·PNG 사진을 선택해 주세요.'

interface ChosenFile {
  name: string
  type: string
  size: number
}

/**
 * Name, type and single size are checked only for the chosen files, since the present ones passed
 * earlier. Count and total size cover both: 6 chosen and 15 present make 21, which is refused.
 */
export function validateOrganizerFiles(
  chosen: ChosenFile[],
  present: { size: number }[],
  mode: OrganizerMode,
) {
  if (!PDF_ORGANIZER_MODES.some(({ value }) => value === mode)) throw new ClientError('작업을 선택해 주세요.')
  if (!chosen.length) throw new ClientError('파일을 선택해 주세요.')
  const count = chosen.length + present.length
  if (mode === 'extract' && count > 1)
    throw new ClientError('페이지 추출은 PDF 한 개씩 진행합니다. 새로 만들기를 눌러 파일을 바꿔 주세요.')
  if (count > MOST_FILES) throw new ClientError('파일은 한 번에 20개까지 정리할 수 있습니다.')

  const accepted = mode === 'images' ? PHOTOS : PDFS
  for (const { name, type, size } of chosen) {
    if (!size) throw new ClientError(`${name}: 비어 있는 파일입니다.`)
    if (size > LARGEST_FILE) throw new ClientError(`${name}: 20MB 이하의 파일을 선택해 주세요.`)
    if (!accepted.name.test(name) || !accepted.types.includes(type))
      throw new ClientError(mode === 'images' ? ONLY_PHOTOS : 'PDF 파일을 선택해 주세요.')
  }
  const total = [...chosen, ...present].reduce((sum, { size }) => sum + size, 0)
  if (total > LARGEST_TOTAL) throw new ClientError('선택한 파일의 전체 용량을 50MB 이하로 줄여 주세요.')
}

/** Parses page numbers such as "1-3, 5" into indexes from 0, in the order typed. */
export function parsePageSelection(text: string, pageCount: number): number[] {
  if (!text.trim()) throw new ClientError('선택할 페이지 번호를 입력해 주세요. 예: 1-3, 5')
  const pages: number[] = []
  for (const part of text.split(',')) {
    const match = /^\s*(\d+)(?:\s*-\s*(\d+))?\s*$/.exec(part)
    if (!match) throw new ClientError('페이지 번호는 1-3, 5처럼 입력해 주세요.')
    const first = Number(match[1])
    // A lone number is a range of one page: "5" gives first 5 and last 5.
    const last = Number(match[2] ?? match[1])
    // Must come before the loop below, which would otherwise fill the array with as many entries
    // as a huge typed range asks for.
    if (first < 1 || last > pageCount || first > last)
      throw new ClientError(`1~${pageCount}페이지 안에서 작은 번호부터 범위를 입력해 주세요.`)
    for (let page = first; page <= last; page++) pages.push(page - 1)
  }
  // "2, 1-3" gives [1, 0, 1, 2]: four entries but three distinct ones, so it is refused.
  if (new Set(pages).size < pages.length) throw new ClientError('같은 페이지 번호는 한 번만 입력해 주세요.')
  return pages
}

export function pdfFileName(typed: string) {
  // Takes off one ending only, so "x.pdf.pdf" becomes "x.pdf" and is saved as "x.pdf.pdf" again.
  const base = typed.trim().replace(/\.pdf$/i, '')
  if (!base || base.length > 80 || /[<>:"/\\|?*\u0000-\u001f]/.test(base) || /[.\s]$/.test(base))
    throw new ClientError('저장할 파일 이름을 특수문자 없이 80자 이내로 입력해 주세요.')
  return `${base}.pdf`
}
