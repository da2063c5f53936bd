import type { CategoryScale } from 'chart.js'

/** Tick labels of a category axis: fewer on narrow charts, always the last one. */
export function formatThinnedTickLabel(
  this: Pick<CategoryScale, 'chart' | 'getLabelForValue'>,
  value: number | string,
  index: number,
  ticks: unknown[],
) {
  const { width } = this.chart
  const step = width < 360 ? 3 : width < 600 ? 2 : 1
  const isShown =
    index === ticks.length - 1 || (index % step === 0 && (step === 1 || index < ticks.length - 2))
  return isShown ? this.getLabelForValue(Number(value)) : ''
}

/** Splits a long name beside a horizontal bar into two lines. */
export const twoLines = (name: string) =>
  name.length > 12 ? [name.slice(0, 10), `${name.slice(10, 20)}${name.length > 20 ? '…' : ''}`] : name
