import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { request } from '@/api/request'
import { useUserStore } from '@/core/session/userStore'
import { settled } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons } from '../../../../tests/page'
import MemberQuickViewModal from './MemberQuickViewModal.vue'

const page = () => document.body.textContent!.replace(/\s+/g, ' ')

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().$patch({ accessToken: 'token', activeRole: 'admin' })
})

const openFor = (member: object) =>
  mountApp(MemberQuickViewModal, reactive({ modelValue: true, member }), '/center/A1/member')

it('shows the row at once, and adds the record when it has loaded', async () => {
  let answer!: (value: unknown) => void
  vi.spyOn(request, 'get').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  await openFor({ id: 7, name: '김하늘', school: '한빛초', status: '이용중', end_day: '2026-01-01' })
  await nextTick()
  expect(page()).toContain('김하늘')
  expect(page()).toContain('한빛초')
  expect(document.querySelector('[role=progressbar]')).toBeTruthy()

  answer({
    id: 7,
    school: '',
    tel: '0212345678',
    phone_relation: '어머니',
    tags: [1, 2],
    transport_plan_map: { 금: {}, 월: { get_on_place: '정문', boarding_time: '15:10' }, 휴일: {} },
  })
  await flushPromises()
  expect(page()).toContain('02-1234-5678 (어머니)')
  for (const gone of ['한빛초', '이용종료일', '태그', '연결 계정']) expect(page()).not.toContain(gone)
  button(/^차량 정보/).click()
  await vi.waitFor(() => expect(page()).toMatch(/월 ?차량 · - ?탑승 · 정문 \/ 15:10 ?하차 · - ?금.*휴일/))
  button('알림 설정').click()
  await vi.waitFor(() => expect(page()).toContain('출석 알림기관 기본값'))
})

it('keeps closing, and loads only once, when the list renders the same row again', async () => {
  const get = vi.spyOn(request, 'get').mockResolvedValue({ id: 7, name: '김하늘' })
  const props = reactive({ modelValue: true, member: { id: 7, name: '김하늘' } })
  await mountApp(MemberQuickViewModal, props, '/center/A1/member')
  await flushPromises()
  document.querySelector<HTMLElement>('[aria-label=닫기]')!.click()
  props.member = { ...props.member }
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(get).toHaveBeenCalledOnce()
})

it.each([
  [403, '상세정보를 조회할 권한이 없습니다.', false],
  [500, '상세정보를 불러오지 못해 목록 정보만 표시 중입니다.', true],
])('keeps the row after status %i', async (status, text, canRetry) => {
  const get = vi.spyOn(request, 'get').mockRejectedValue({ isAxiosError: true, response: { status } })
  await openFor({ id: 7, name: '김하늘' })
  await flushPromises()
  expect(page()).toContain(text)
  expect(page()).toContain('김하늘')
  expect(buttons('다시 시도').length > 0).toBe(canRetry)
  if (!canRetry) return
  get.mockResolvedValue({ id: 7, name: '김하늘', school: '한빛초' })
  button('다시 시도').click()
  await flushPromises()
  expect(page()).toContain('한빛초')
  expect(page()).not.toContain(text)
})

it("loads nothing for employees who can't see members", async () => {
  useUserStore().$patch({ activeRole: 'parent' })
  const get = vi.spyOn(request, 'get')
  await openFor({ id: 7, name: '김하늘' })
  await settled()
  expect(get).not.toHaveBeenCalled()
  expect(page()).toContain('김하늘')
  expect(buttons('자세히 보기')).toEqual([])
})

it('stays open when the detail page is refused', async () => {
  vi.spyOn(request, 'get').mockResolvedValue({ id: 7, name: '김하늘' })
  const { router } = await openFor({ id: 7, name: '김하늘' })
  await flushPromises()
  const leave = router.beforeEach(({ path }) => path === '/403' || '/403')
  button('자세히 보기').click()
  await flushPromises()
  expect(page()).toContain('상세 화면으로 이동하지 못했습니다. 다시 시도해 주세요.')
  leave()
  button('자세히 보기').click()
  await flushPromises()
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/member/7')
  expect(page()).not.toContain('이동하지 못했습니다')
})
