import type { ChartConfiguration, ChartOptions, TooltipItem } from 'chart.js'
import type { MemberStatistics } from '@/api/members'
import { formatThinnedTickLabel } from '@/components/common/charts/thinnedTicks'
import type { StatisticsChartTheme } from '@/components/common/charts/useStatisticsChartTheme'
import { countOf, formatMonthLabel, formatSignedCount } from '@/utils/figures'
import { peopleText } from './figures'

export const TREND_SERIES = [
  { label: '가입', field: 'new_members', color: 'rgba(59, 130, 246, 0.85)' },
  { label: '종료', field: 'withdrawn_members', color: 'rgba(239, 68, 68, 0.85)' },
  { label: '순변동', field: 'net_growth', color: 'rgba(16, 185, 129, 0.82)' },
] as const
export const GENDERS = [
  { label: '남자', field: 'gender_male', color: 'rgba(59, 130, 246, 0.88)' },
  { label: '여자', field: 'gender_female', color: 'rgba(236, 72, 153, 0.88)' },
  { label: '미입력', field: 'gender_unspecified', color: 'rgba(148, 163, 184, 0.72)' },
] as const

type Statistics = Partial<MemberStatistics>

export function trendChart(
  { monthly_changes: months = [] }: Statistics,
  theme: StatisticsChartTheme,
): ChartConfiguration<'bar'> {
  return {
    type: 'bar',
    data: {
      labels: months.map(({ month }) => formatMonthLabel(month)),
      datasets: TREND_SERIES.map(({ label, field, color }) => ({
        label,
        data: months.map((month) => Number(month[field]) || 0),
        backgroundColor: color,
        borderRadius: 5,
        maxBarThickness: 18,
      })),
    },
    options: barOptions(theme, formatThinnedTickLabel, ({ dataset, raw }) =>
      dataset.label === '순변동'
        ? `순변동: ${formatSignedCount(raw)}명`
        : `${dataset.label}: ${peopleText(raw)}`,
    ),
  }
}

export function ageChart(
  { age_group_counts: groups = [] }: Statistics,
  theme: StatisticsChartTheme,
): ChartConfiguration<'bar'> {
  return {
    type: 'bar',
    data: {
      labels: groups.map(({ label }) => label),
      datasets: [
        {
          label: '인원',
          data: groups.map(({ count }) => countOf(count)),
          backgroundColor: groups.map(({ label }) =>
            label === '미확인' ? 'rgba(148, 163, 184, 0.72)' : 'rgba(139, 92, 246, 0.82)',
          ),
          borderRadius: 5,
          maxBarThickness: 30,
        },
      ],
    },
    options: barOptions(theme, undefined, ({ raw }) => `인원: ${peopleText(raw)}`),
  }
}

export function genderChart(
  statistics: Statistics,
  theme: StatisticsChartTheme,
): ChartConfiguration<'doughnut'> {
  return {
    type: 'doughnut',
    data: {
      labels: GENDERS.map(({ label }) => label),
      datasets: [
        {
          data: GENDERS.map(({ field }) => countOf(statistics[field])),
          backgroundColor: GENDERS.map(({ color }) => color),
          borderColor: theme.surface,
          borderWidth: 3,
          borderRadius: 5,
          hoverOffset: 6,
        },
      ],
    },
    options: {
      cutout: '72%',
      maintainAspectRatio: false,
      animation: theme.animation,
      layout: { padding: 6 },
      plugins: { tooltip: { callbacks: { label: ({ label, raw }) => `${label}: ${peopleText(raw)}` } } },
    },
  }
}

function barOptions(
  { text, grid, animation, transitions }: StatisticsChartTheme,
  tick: typeof formatThinnedTickLabel | undefined,
  line: (item: TooltipItem<'bar'>) => string,
): ChartOptions<'bar'> {
  const font = { size: 11 }
  return {
    maintainAspectRatio: false,
    animation,
    transitions,
    interaction: tick && { mode: 'index', intersect: false },
    plugins: { tooltip: { callbacks: { label: line } } },
    scales: {
      x: {
        border: { display: false },
        grid: { display: false },
        ticks: {
          color: text,
          font,
          maxRotation: 0,
          minRotation: 0,
          autoSkip: !tick,
          ...(tick && { callback: tick }),
        },
      },
      y: {
        beginAtZero: true,
        border: { display: false },
        grid: { color: grid },
        ticks: { color: text, font, precision: 0, maxTicksLimit: 5 },
      },
    },
  }
}
