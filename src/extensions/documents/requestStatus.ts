import { timestampOf } from '@/utils/dates'
import type { FormPermissions, FormRequest, FormRequestStatus } from './records'

type Dated = Pick<FormRequest, 'status' | 'expires_at'>
/** Whether the form can still be filled in, apart from its deadline. */
export const isAwaited = (status: FormRequestStatus | undefined) =>
  status === 'waiting' || status === 'revision_requested'

/** Returns when a form request expires, in milliseconds, or `undefined` if it can't expire. */
export function requestDeadline({ status, expires_at }: Dated): number | undefined {
  const time = isAwaited(status) && expires_at ? timestampOf(expires_at) : NaN
  return Number.isNaN(time) ? undefined : time
}

/** Returns the current status. A form request counts as expired at its deadline, even before the server reports it. */
export function effectiveRequestStatus(request: Dated, now: number): FormRequestStatus {
  const deadline = requestDeadline(request)
  return deadline !== undefined && deadline <= now ? 'expired' : request.status
}

export const REQUEST_STATUS_COLORS = {
  waiting: 'neutral',
  submitted: 'primary',
  revision_requested: 'warning',
  expired: 'warning',
  completed: 'success',
  cancelled: 'error',
} as const

export function requestActionLabel(request: Dated, now: number, permissions: FormPermissions) {
  if (effectiveRequestStatus(request, now) === 'expired') return '내역 보기'
  if (request.status === 'submitted' && permissions.review) return '내용 검토'
  return isAwaited(request.status) && permissions.request ? '링크 전달' : '내역 보기'
}

/** Whether this user may copy or send the link now. */
export function isLinkOffered(request: FormRequest, now: number, permissions: FormPermissions) {
  const { public_path, status } = request
  const isOpen = isAwaited(status) && effectiveRequestStatus(request, now) !== 'expired'
  const isAllowed = permissions.request || (status === 'revision_requested' && permissions.review)
  return !!public_path && isOpen && !!isAllowed
}

const STATUS_TEXTS: Record<FormRequestStatus, string> = {
  waiting: '아직 작성하지 않았습니다. 링크를 전달한 뒤 제출을 기다려 주세요.',
  submitted: '신청서가 제출되었습니다. 내용을 확인하고 회원을 등록하거나 연결해 주세요.',
  revision_requested: '수정 요청 중입니다. 이전 링크는 중지되었습니다. 새 작성 링크를 전달해 주세요.',
  expired:
    '작성 기한이 지나 이 링크로는 제출할 수 없습니다. 다시 받아야 한다면 작성 요청을 새로 만들어 전달해 주세요.',
  completed: '신청서 검토와 회원 연결이 완료되었습니다.',
  cancelled: '취소된 요청입니다. 작성 링크는 사용할 수 없습니다.',
}
export function requestStatusText(request: Dated & Pick<FormRequest, 'kind'>, now: number) {
  const status = effectiveRequestStatus(request, now)
  return status === 'completed' && request.kind === 'consent'
    ? '동의서 수집이 완료되어 회원 문서 내역에 보관되었습니다.'
    : STATUS_TEXTS[status]
}

const EVENT_LABELS: Record<string, string> = {
  created: '작성 요청 생성',
  submitted: '문서 제출',
  revised: '수정 요청',
  revision_requested: '수정 요청',
  cancelled: '요청 취소',
  linked: '회원 연결',
  member_linked: '회원 연결',
  completed: '처리 완료',
  pdf_downloaded: '원본 다운로드',
}
export const requestEventLabel = (action: string | undefined) => EVENT_LABELS[action ?? ''] ?? '문서 처리'
