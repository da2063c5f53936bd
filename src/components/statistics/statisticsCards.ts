import { readMonthlyStatistics, type MonthlyReport } from '@/api/statistics'
import { isForbidden } from '@/core/errors'
import { ClientError } from '@/utils/clientError'

export interface StatisticsSeries {
  key: string
  label: string
  unit: string
  color: string
}
export interface StatisticsCardDefinition {
  key: MonthlyReport
  /** Missing for the members' card, whose title is the centre's own word for them. */
  title?: string
  /** Describes what the figures count. */
  description: string
  /** The main figure, followed by the secondary one. */
  tiles: { key: string; label: string; unit: string }[]
  series: StatisticsSeries[]
  /** Whether the chart shows amounts in units of 10,000 won. */
  inTenThousands?: boolean
}

export const STATISTICS_CARDS: StatisticsCardDefinition[] = [
  {
    key: 'members',
    description: '가입일·종료일 기준입니다. 미래 예정분은 제외하며 실제 재등록률이나 회원 순증과 다릅니다.',
    tiles: [
      { key: 'joined', label: '기간 내 가입', unit: '명' },
      { key: 'ended', label: '기간 내 종료', unit: '명' },
    ],
    series: [
      { key: 'joined', label: '가입', unit: '명', color: '#6366f1' },
      { key: 'ended', label: '종료', unit: '명', color: '#f43f5e' },
    ],
  },
  {
    key: 'consultation',
    title: '상담',
    description:
      '상담일 기준입니다. 전체 일정에는 예정·완료·취소를 포함하며 선택 기간 뒤의 일정은 제외합니다.',
    tiles: [
      { key: 'total', label: '기간 내 상담 일정', unit: '건' },
      { key: 'done', label: '기간 내 완료', unit: '건' },
    ],
    series: [
      { key: 'total', label: '전체 일정', unit: '건', color: '#3b82f6' },
      { key: 'done', label: '완료', unit: '건', color: '#10b981' },
    ],
  },
  {
    key: 'payments',
    title: '수납',
    description:
      '실제 납부일 기준입니다. 취소·삭제된 결제선생 청구서는 제외하며 매출·이익을 뜻하지 않습니다.',
    tiles: [
      { key: 'total', label: '기간 내 납부 금액', unit: '원' },
      { key: 'count', label: '납부 건수', unit: '건' },
    ],
    series: [{ key: 'total', label: '납부 금액', unit: '원', color: '#6366f1' }],
    inTenThousands: true,
  },
]

/** Loads a card's statistics. A response for another month or without figures counts as a failure. */
export async function loadStatisticsCard(
  center: string,
  card: MonthlyReport,
  month: string,
  signal: AbortSignal,
) {
  try {
    const answer = await readMonthlyStatistics(center, card, month, signal)
    if (answer?.period?.month !== month || !answer.summary || !Array.isArray(answer.trend))
      throw new Error(`No figures of ${month}`)
    return answer
  } catch (error) {
    throw isForbidden(error) ? new ClientError('이 통계를 조회할 권한이 없습니다.') : error
  }
}
