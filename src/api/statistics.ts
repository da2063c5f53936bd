import { request } from './request'

/** One month of a centre, as the server has counted it, with the twelve months up to it. */
export interface MonthlyStatistics {
  /** Days, "YYYY-MM-DD"; the running month is counted up to today. */
  period: {
    /** "YYYY-MM" */
    month: string
    start: string
    end: string
    trend_start: string
    /** The server's today. */
    as_of: string
    previous_start: string
    previous_end: string
  }
  summary: Record<string, number | null | undefined>
  trend: ({ month: string } & Record<string, unknown>)[]
}
const REPORTS = {
  /** `joined`, `ended` */
  members: '/member/stat/',
  /** `total`, `done` */
  consultation: '/consultation/stats/',
  /** `total` and `previous_total` in won, `count` */
  payments: '/payment/dashboard/',
}
export type MonthlyReport = keyof typeof REPORTS

export const readMonthlyStatistics = (
  center: string,
  report: MonthlyReport,
  month: string,
  signal?: AbortSignal,
) => request.get<MonthlyStatistics>(center, REPORTS[report], { params: { report_month: month }, signal })
