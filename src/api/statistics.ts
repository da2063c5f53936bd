import { request } from './request'

/** Statistics of a centre for one month, and for the twelve months up to it. */
export interface MonthlyStatistics {
  /** Days, "YYYY-MM-DD"; the running month is counted up to today. */
  period: {
    /** "YYYY-MM" */
    month: string
    start: string
    end: string
    trend_start: string
    /** The server's current date. */
    as_of: string
    previous_start: string
    previous_end: string
  }
  summary: Record<string, number | null | undefined>
  trend: ({ month: string } & Record<string, unknown>)[]
}
const REPORTS = {
  /** `summary` contains `joined` and `ended`. */
  members: '/member/stat/',
  /** `summary` contains `total` and `done`. */
  consultation: '/consultation/stats/',
  /** `summary` contains `total` and `previous_total` in won, and `count`. */
  payments: '/payment/dashboard/',
}
export type MonthlyReport = keyof typeof REPORTS

export const readMonthlyStatistics = (
  center: string,
  report: MonthlyReport,
  month: string,
  signal?: AbortSignal,
) => request.get<MonthlyStatistics>(center, REPORTS[report], { params: { report_month: month }, signal })
