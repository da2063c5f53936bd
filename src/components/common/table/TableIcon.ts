import { getIcon } from '@iconify/vue'
import { h, type FunctionalComponent } from 'vue'

/** An icon without a life of its own, for rows: a list draws hundreds of them. */
export const TableIcon: FunctionalComponent<{ name: string }> = ({ name }) => {
  const icon = getIcon(name.replace('i-lucide-', 'lucide:'))
  if (!icon) return null
  const { width = 24, height = 24, body } = icon
  return h('svg', { viewBox: `0 0 ${width} ${height}`, 'aria-hidden': true, innerHTML: body })
}
TableIcon.props = ['name']
