import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { NameText } from './NameText'

it.each([
  ['정도윤(1015)', '정도윤'],
  ['정도윤(2016.03.02)', '정도윤'],
  ['강은우 (초등 3학년)', undefined],
  ['강은우 (초등 3학년)(A-15)', '강은우 (초등 3학년)'],
])('cuts a long %s before its number only', (text, cut) => {
  const name = mount({ render: () => NameText({ text }) })
  expect(name.text()).toBe(text)
  expect(name.find('.truncate').exists() ? name.find('.truncate').text() : undefined).toBe(cut)
})
