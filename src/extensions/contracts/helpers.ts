import { briefTime } from '@/utils/dates'
import { createRequestId, createRequestIdKeeper } from '@/utils/requestIdentity'
import type { SignatureRecord } from '../shared/signature'
import {
  CONTRACT_STATUSES,
  type ContractRecipient,
  type ContractRecord,
  type ContractStaffOption,
} from './records'

export const CONTRACT_FAILURE = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
export const SIGNATURE_MISSING = '서명 영역에 서명해 주세요.'

const known = (status: string | undefined) => CONTRACT_STATUSES.find(({ value }) => value === status)
export const contractStatusLabel = (status: string | undefined) => known(status)?.label ?? (status || '—')
export const contractStatusColor = (status: string | undefined) => known(status)?.color ?? 'neutral'

const EVENTS: Record<string, string> = {
  created: '계약서 저장',
  draft_created: '계약서 저장',
  requested: '사업주 측 서명 및 링크 생성',
  employer_signed: '사업주 측 서명 및 링크 생성',
  signed: '직원 서명 완료',
  completed: '체결 완료',
  declined: '직원이 서명 거절',
  cancelled: '계약 요청 취소',
  downloaded: '완료본 내려받기 요청',
  employee_downloaded: '완료본 내려받기 요청',
  download_requested: '완료본 내려받기 요청',
}
export const contractEventLabel = (action: string) => EVENTS[action] ?? action

export const formatContractTime = (time: unknown) => briefTime(time) || '—'
export const textOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')

/** Query that keeps the list's page when moving between the employee's pages. Empty for page 1. */
export function contractPageQuery(page: unknown): { page?: string } {
  const number = Number(textOrEmpty(page))
  return Number.isSafeInteger(number) && number > 1 ? { page: String(number) } : {}
}

/** File name of a contract's PDF. */
export const contractPdfName = ({ title, status }: Pick<ContractRecord, 'title' | 'status'>) =>
  `${title || '근로계약서'}_${status === 'completed' ? '체결완료본' : '확인본'}.pdf`

const LARGEST_PDF = 5 * 1024 * 1024
/** Returns why the file can't be uploaded, or an empty text. The server checks the content. */
export function validateContractPdf(file: Pick<File, 'name' | 'size'> | null | undefined) {
  if (!file) return '근로계약서 PDF를 선택해 주세요.'
  if (file.size <= 0) return '내용이 없는 파일입니다. PDF를 다시 선택해 주세요.'
  if (file.size > LARGEST_PDF) return '5MB 이하의 PDF를 선택해 주세요.'
  return /\.pdf$/i.test(file.name) ? '' : 'PDF 파일만 올릴 수 있습니다.'
}

export const contractRecipients = (staff: ContractStaffOption | null | undefined): ContractRecipient[] =>
  Array.isArray(staff?.recipients) ? staff.recipients.filter((account) => account?.id) : []

const MOST_STROKES = 100
const MOST_POINTS = 5000
const SHORTEST = 10
/** Whether the signature is long enough: a dot or an accidental line isn't accepted. */
export function isContractSignatureValid(signature: SignatureRecord | null | undefined) {
  const { width = 0, height = 0, strokes } = signature ?? {}
  const isBox = width > 0 && height > 0 && Number.isFinite(width + height)
  if (!isBox || !Array.isArray(strokes) || !strokes.length || strokes.length > MOST_STROKES) return false
  if (!strokes.every((stroke) => Array.isArray(stroke) && stroke.length)) return false
  const points = strokes.flat()
  const isInside = (value: number, end: number) => Number.isFinite(value) && value >= 0 && value <= end
  if (points.length > MOST_POINTS || !points.every(({ x, y }) => isInside(x, width) && isInside(y, height)))
    return false
  const length = strokes
    .flatMap((stroke) =>
      stroke.slice(1).map(({ x, y }, at) => Math.hypot(x - stroke[at]!.x, y - stroke[at]!.y)),
    )
    .reduce((sum, step) => sum + step, 0)
  return length >= SHORTEST
}

/**
 * Creates the `request_id` of a request. It stays the same for the same content, even with a different
 * password.
 */
export function createRetryKeyKeeper(makeKey = createRequestId) {
  let stamp = createRequestIdKeeper(makeKey)
  return {
    forContent(payload: object) {
      const { password, request_id, submission_id, ...content } = payload as Record<string, unknown>
      return stamp(content).request_id
    },
    reset: () => void (stamp = createRequestIdKeeper(makeKey)),
  }
}
