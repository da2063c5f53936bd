import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { buttons } from '../../../tests/page'
import RetryAlert from './RetryAlert.vue'

const GONE = '수업 기록을 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.'

it.each([
  ['', { title: GONE }],
  ['/edit', { title: GONE }],
  ['/edit', { title: '수업 기록을 작성할 권한이 없습니다.' }],
  ['', { title: '화면을 불러오지 못했습니다.', description: GONE }],
])('links from "…/9%s" to the list if trying again can’t help: %o', async (step, words) => {
  setActivePinia(createPinia())
  await mountApp(RetryAlert, words, `/center/A1/extensions/lesson-notes/9${step}`)
  await vi.waitFor(() => expect(buttons('수업 기록으로 가기')).toHaveLength(1))
  expect(buttons('수업 기록으로 가기')[0]!.getAttribute('href')).toBe('/center/A1/extensions/lesson-notes')
  expect(buttons('다시 시도')).toEqual([])
})
