import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { buttons } from '../../../tests/page'
import RetryAlert from './RetryAlert.vue'

it.each(['', '/edit'])('leads from "…/9%s" past the record that is gone, to its list', async (step) => {
  setActivePinia(createPinia())
  const title = '수업 기록을 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.'
  await mountApp(RetryAlert, { title }, `/center/A1/extensions/lesson-notes/9${step}`)
  await vi.waitFor(() => expect(buttons('수업 기록으로 가기')).toHaveLength(1))
  expect(buttons('수업 기록으로 가기')[0]!.getAttribute('href')).toBe('/center/A1/extensions/lesson-notes')
})
