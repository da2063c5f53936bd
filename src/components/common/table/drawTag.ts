import { h } from 'vue'
import type { TableTag } from '@/utils/tableRows'

/** A tag of a record, for `<component :is>`: rows hold several, and save a component for each. */
export const drawTag = ({ name, color }: Pick<TableTag, 'name' | 'color'>) =>
  h('span', { class: 'table-tag' }, [
    color ? h('span', { class: 'tag-dot', style: { background: color } }) : null,
    name,
  ])
