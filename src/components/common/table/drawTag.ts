import { h } from 'vue'
import type { TableTag } from '@/utils/tableRows'

/** Draws a tag, for `<component :is>`. Rows contain several, and a component for each would be slow. */
export const drawTag = ({ name, color }: Pick<TableTag, 'name' | 'color'>) =>
  h('span', { class: 'table-tag' }, [
    color ? h('span', { class: 'tag-dot', style: { background: color } }) : null,
    name,
  ])
