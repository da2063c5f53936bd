import { formatCount } from '@/utils/count'
import type { HomepageMetrics } from './records'

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** Formats a number of bytes, such as "1.5 KB". */
export function byteSize(bytes?: number | null) {
  let value = bytes ?? 0
  let unit = 0
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024
    unit++
  }
  const text = value.toLocaleString('ko-KR', { maximumFractionDigits: unit ? 1 : 0 })
  return `${text} ${UNITS[unit]}`
}

export const COUNTS: Record<string, string> = {
  page_views: '페이지 방문',
  phone_clicks: '전화 버튼',
  kakao_clicks: '카카오 버튼',
  inquiry_submits: '상담 접수',
  instagram_clicks: '인스타그램',
  naver_clicks: '네이버',
  youtube_clicks: '유튜브',
  external_clicks: '외부 링크',
}
export const COLLECTION_NOTES: Record<string, string> = {
  not_configured: '방문 집계 연결 준비 중입니다.',
  not_public: '공개 후 방문 반응을 집계합니다.',
}
export const TRAFFIC_NOTES: Record<string, { text: string; isWarning?: boolean }> = {
  not_configured: { text: '트래픽 집계·요청 제한 연결 준비 중입니다.' },
  unavailable: {
    text: '트래픽 보호 연결을 확인하고 있습니다. 공개 홈페이지 접속이 일시 제한될 수 있습니다.',
    isWarning: true,
  },
  collector_delayed: {
    text: '요청 제한은 적용 중이며 사용량 갱신이 지연되고 있습니다.',
    isWarning: true,
  },
  active: { text: '과도한 요청을 자동으로 제한하고 있습니다. 사용량은 약 1분마다 갱신됩니다.' },
}

/** Returns the traffic figures, with a dash where traffic isn't measured or known. */
export function trafficTiles(traffic?: HomepageMetrics['traffic']) {
  const isCounted = !!traffic && traffic.status !== 'not_configured'
  const tile = (label: string, value: string) => ({ label, value: isCounted ? value : '—' })
  return [
    tile('서버 사진 응답량', byteSize(traffic?.image_bytes)),
    tile('데이터 응답량', byteSize(traffic?.data_bytes)),
    tile('응답 요청', formatCount(traffic?.requests)),
    tile('제한한 요청', formatCount(traffic?.limited)),
  ]
}
