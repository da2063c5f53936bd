import { expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import BaseTable from './BaseTable.vue'

it('draws the cells that a mode of the screen brings and takes away', async () => {
  const isEditing = ref(false)
  const list = { columns: [{ accessorKey: 'name', header: '이름' }], items: [{ id: 1, name: '김하늘' }] }
  const cell = () => h('input')
  const render = () => h(BaseTable, list, isEditing.value ? { 'cell-name': cell } : {})
  await mountApp(defineComponent({ render }))
  for (const inputs of [0, 1, 0]) {
    isEditing.value = inputs > 0
    await nextTick()
    expect(document.querySelectorAll('td input')).toHaveLength(inputs)
  }
})
