import type { PlatformNotice } from '@/api/platformNotices'
import { formatCount } from '@/utils/count'

export const isEnded = ({ status, ended_at }: PlatformNotice) => status === 'ended' || !!ended_at
const isPreparing = ({ delivery }: PlatformNotice) =>
  delivery?.preparing === true || delivery?.status === 'pending'

/** Returns whether push notifications are still being sent. */
export const isDelivering = (notice: PlatformNotice) =>
  !!notice.send_push && !isEnded(notice) && (isPreparing(notice) || Number(notice.delivery?.pending) > 0)

export function pushText(notice: PlatformNotice): string {
  const { sent = 0, pending = 0, skipped = 0 } = notice.delivery ?? {}
  if (!notice.send_push) return '보내지 않음'
  if (isEnded(notice)) return `${people(sent)} 처리 · 게시 종료`
  if (isPreparing(notice)) return '발송 준비 중'
  if (pending > 0) return `${people(sent)} 처리 · ${people(pending)} 대기`
  return `${people(sent)} 처리${skipped > 0 ? ` · ${people(skipped)} 제외` : ''}`
}

/** Returns how many push notifications have failed or have an unknown result; empty if none. */
export function pushProblem({ delivery }: PlatformNotice): string {
  const { failed = 0, unknown = 0 } = delivery ?? {}
  const parts = [
    ...(failed > 0 ? [`실패 ${people(failed)}`] : []),
    ...(unknown > 0 ? [`결과 미확인 ${people(unknown)}`] : []),
  ]
  return parts.length
    ? `휴대폰 푸시 ${parts.join(' · ')}. 대상자는 알림함에서 내용을 확인할 수 있습니다.`
    : ''
}

export const people = (count = 0) => `${formatCount(count)}명`
