import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { request } from '@/api/request'
import { useUserStore } from '@/core/session/userStore'
import { inviteLink } from '@/components/shared/accounts/inviteLink'
import { settled } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press } from '../../../tests/page'
import MemberDetail from './MemberDetail.vue'

const page = () => document.body.textContent!.replace(/\s+/g, ' ')
const account = (id: number) => ({ id, username: `guardian${id}` })
const openPage = (record: object) => {
  vi.spyOn(request, 'get').mockResolvedValue({ id: 7, name: '김하늘', ...record })
  return mountApp(MemberDetail, {}, '/center/A1/member/7')
}

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().$patch({ accessToken: 'token', activeRole: 'admin' })
})

describe('invite links', () => {
  it.each([
    [{ path: '/invite/a' }, 'https://web.test/invite/a'],
    [{ path: '/invite/a', url: ' https://other.test/i ' }, 'https://other.test/i'],
    [{ url: 'invite/b' }, 'https://web.test/invite/b'],
    [{}, ''],
  ])('%o', (answer, link) => expect(inviteLink(answer, 'https://web.test')).toBe(link))
})

it('shows that a member has left, and why', async () => {
  await openPage({ status: '이용종료', end_reason: '이사', tel: '021234567', phone_relation: '어머니' })
  await flushPromises()
  for (const text of ['현재 이용종료 상태입니다', '이용 종료 정보', '이사', '02-123-4567 (어머니)'])
    expect(page()).toContain(text)
})

it.each([
  [404, '회원 정보를 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.', '회원으로 가기'],
  [403, '회원 정보를 볼 권한이 없습니다. 센터 관리자에게 권한을 요청해 주세요.', '회원으로 가기'],
  [500, '회원 정보를 불러오지 못했습니다.', '다시 시도'],
])('offers a way to continue when the record responds with %i', async (status, text, offer) => {
  vi.spyOn(request, 'get').mockRejectedValue({ isAxiosError: true, response: { status } })
  await mountApp(MemberDetail, { code: 'A1', id: '7' }, '/center/A1/member/7')
  await vi.waitFor(() => expect(page()).toContain(text))
  expect(
    ['회원으로 가기', '다시 시도'].flatMap((name) => buttons(name)).map((one) => one.textContent?.trim()),
  ).toEqual([offer])
})

it('lets members only view the page', async () => {
  useUserStore().$patch({ activeRole: 'member' })
  await openPage({ linked_users: [account(1)] })
  await settled()
  expect(page()).toContain('김하늘')
  expect(['더보기', '연결 계정 관리', '연동 초대 링크'].flatMap((name) => buttons(name))).toEqual([])
})

it('stays on the page and says so when a deletion fails', async () => {
  const { router } = await openPage({})
  await flushPromises()
  vi.spyOn(request, 'delete').mockRejectedValueOnce({ isAxiosError: true, response: { status: 500 } })
  await press('더보기')
  await press('삭제')
  await press('삭제')
  await vi.waitFor(() => expect(page()).toContain('회원 목록에서 현재 상태를 확인해 주세요.'))
  expect(router.currentRoute.value.name).toBe('MemberDetail')
})

it('opens the list after a deletion, unless somebody has clicked a link meanwhile', async () => {
  for (const [pressed, end] of [
    ['', 'MemberList'],
    ['/center/A1/lesson', 'LessonList'],
  ]) {
    const { router, wrapper } = await openPage({})
    await flushPromises()
    let answer = (_text: unknown) => {}
    let arrive = () => {}
    const file = new Promise<void>((resolve) => (arrive = resolve))
    vi.spyOn(request, 'delete').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    await press('더보기')
    await press('삭제')
    await press('삭제')
    router.beforeResolve(() => (pressed ? file : undefined))
    const way = pressed && router.push(pressed)
    await flushPromises()
    answer({})
    await flushPromises()
    arrive()
    await way
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe(end))
    wrapper.unmount()
  }
})

it('unlinks the only account without a choice', async () => {
  await openPage({ linked_users: [account(4)] })
  await flushPromises()
  const post = vi.spyOn(request, 'post').mockResolvedValue({})
  await press(/^연결 계정 관리/)
  await press('연동 끊기')
  await press('연동 해제')
  expect(post).toHaveBeenCalledExactlyOnceWith('A1', '/member/7/unlink/', { user_id: 4 })
})

it('loads the linked accounts again when the result of unlinking is unknown', async () => {
  await openPage({ linked_users: [account(4)] })
  await flushPromises()
  vi.spyOn(request, 'post').mockRejectedValue({ isAxiosError: true })
  vi.spyOn(request, 'get').mockResolvedValue({ id: 7, name: '김하늘' })
  await press(/^연결 계정 관리/)
  await press('연동 끊기')
  await press('연동 해제')
  expect(page()).toContain('연동이 해제되었는지 확인하지 못했습니다.')
  await press('취소')
  await vi.waitFor(() => expect(buttons(/^연결 계정 관리/)).toEqual([]))
})

it('treats a response without a member as a failure', async () => {
  vi.spyOn(request, 'get').mockResolvedValue([{ id: 1 }])
  await mountApp(MemberDetail, {}, '/center/A1/member/prospect')
  await flushPromises()
  expect(page()).toContain('회원 정보를 불러오지 못했습니다.')
  expect(buttons('더보기')).toEqual([])
})

it.each([
  [{ sent_success: 1, sent_failed: 0 }, '발송을 접수했습니다.', false],
  [{ sent_success: 0, sent_failed: 1 }, '문자 발송을 완료하지 못했습니다.', true],
  [{}, '발송 접수 여부를 확인하지 못했습니다.', true],
])('sends an invite as a message: %o', async (answer, text, isOpen) => {
  await openPage({ tel: '01012345678', can_send: true, sender_number: '023124567' })
  await flushPromises()
  const post = vi.spyOn(request, 'post').mockResolvedValueOnce({ url: 'https://web.test/i' })
  await press('연동 초대 링크')
  await press('문자 보내기')
  post.mockResolvedValueOnce(answer)
  await press('보내기')
  await vi.waitFor(() => expect(page()).toContain(text))
  expect(post).toHaveBeenCalledTimes(2)
  expect(post.mock.lastCall?.[2]).toMatchObject({
    phone_number: ['01012345678'],
    message: expect.stringContaining('https://web.test/i'),
  })
  await vi.waitFor(() => expect(buttons('보내기').length > 0).toBe(isOpen))
})

it('sends an invite to the number that a colleague has corrected meanwhile, and asks first for a former member', async () => {
  const shown = { tel: '01012345678', can_send: true, sender_number: '023124567' }
  await openPage(shown)
  await flushPromises()
  const present = { ...shown, id: 7, name: '김하늘', tel: '01087654321' }
  vi.spyOn(request, 'get').mockResolvedValue(present)
  const post = vi.spyOn(request, 'post').mockResolvedValue({ url: 'https://web.test/i', sent_success: 1 })
  await press('연동 초대 링크')
  await press('문자 보내기')
  await vi.waitFor(() => expect(page()).toContain('받는 사람: 010-8765-4321'))
  await press('보내기')
  expect(post.mock.lastCall?.[2]).toMatchObject({ phone_number: ['01087654321'] })

  vi.spyOn(request, 'get').mockResolvedValue({ ...present, status: '이용종료' })
  post.mockClear()
  await press('연동 초대 링크')
  await vi.waitFor(() => expect(page()).toContain('이용종료 1명: 김하늘'))
  await press('취소')
  await settled()
  expect(post).not.toHaveBeenCalled()
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

it('asks before an invite is sent again that may have been sent already', async () => {
  await openPage({ tel: '01012345678', can_send: true, sender_number: '023124567' })
  await flushPromises()
  const post = vi.spyOn(request, 'post').mockResolvedValueOnce({ url: 'https://web.test/i' })
  await press('연동 초대 링크')
  await press('문자 보내기')
  post.mockRejectedValueOnce(new Error('Network Error'))
  await press('보내기')
  await vi.waitFor(() => expect(page()).toContain('발송 접수 여부를 확인하지 못했습니다.'))
  await press('보내기')
  await vi.waitFor(() => expect(page()).toContain('발송되지 않은 것을 확인하셨나요?'))
  expect(post).toHaveBeenCalledTimes(2)
  post.mockResolvedValueOnce({ sent_success: 1, sent_failed: 0 })
  await press('다시 발송')
  await vi.waitFor(() => expect(page()).toContain('발송을 접수했습니다.'))
})

it('sends no used link when creating the next one fails', async () => {
  await openPage({ tel: '01012345678', can_send: true, sender_number: '023124567' })
  await flushPromises()
  const post = vi.spyOn(request, 'post').mockResolvedValueOnce({ url: 'https://web.test/i' })
  await press('연동 초대 링크')
  await vi.waitFor(() => expect(button('문자 보내기').disabled).toBe(false))
  await press('닫기')
  post.mockRejectedValueOnce(new Error('offline'))
  await press('연동 초대 링크')
  await vi.waitFor(() => expect(page()).toContain('초대 링크를 만들지 못했습니다.'))
  expect(button('문자 보내기').disabled).toBe(true)
})
