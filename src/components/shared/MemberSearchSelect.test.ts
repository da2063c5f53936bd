import { expect, it, vi } from 'vitest'
import { saveMemberTitle } from '@/utils/memberTerminology'
import { mountApp } from '../../../tests/mountApp'
import StaffSearchSelect from './StaffSearchSelect.vue'
import MemberSearchSelect from './MemberSearchSelect.vue'

const fetchPage = async () => [{ id: 1, name: '김서연' }]
const several = { fetchPage, multiple: true }

it.each([
  ['the word of the centre on screen', MemberSearchSelect, { fetchPage }, '관원 검색'],
  ['its own label', MemberSearchSelect, { ...several, label: '참가자' }, '참가자'],
  [
    'no word of its own in front of a given list',
    MemberSearchSelect,
    { multiple: true, options: [] },
    undefined,
  ],
  ['the word for employees', StaffSearchSelect, { fetchPage }, '직원 검색'],
])('searches with %s', async (_whose, picker, props, label) => {
  saveMemberTitle('A1', '관원')
  saveMemberTitle('B2', '원생')
  const { wrapper } = await mountApp(picker, props, '/center/A1/member')
  expect(wrapper.find('label').exists() ? wrapper.get('label').text() : undefined).toBe(label)
  // The panel for several people searches immediately.
  const isPanel = 'multiple' in props && 'fetchPage' in props
  await vi.waitFor(() => expect(wrapper.text().includes('검색 1명')).toBe(isPanel))
})
