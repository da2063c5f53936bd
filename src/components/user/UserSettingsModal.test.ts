import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { accounts } from '../../../local-server/tables/accounts'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press } from '../../../tests/page'
import { apiClient } from '@/core/apiClient'
import { authSession } from '@/core/session/authSession'
import { pauseSession, sessionPause } from '@/core/session/sessionPause'
import UserSettingsModal from './UserSettingsModal.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const stored = () => server.world.rows(accounts).get(1)
const toasts = () => page.findAll('[data-slot=description]').map((toast) => toast.text())

async function open(initialTab?: string) {
  const user = await server.signIn('owner')
  const closed = vi.fn()
  const { router } = await mountApp(
    UserSettingsModal,
    { modelValue: true, initialTab, 'onUpdate:modelValue': closed },
    '/center/A1/member',
  )
  await vi.waitFor(() => expect(page.text()).toContain('계정 설정'))
  return { user, closed, router }
}

test('saved details appear in the account at once', async () => {
  const { user, closed } = await open()
  await vi.waitFor(() => expect(field('전화번호').value).toBe('010-0000-0001'))
  await fill('이름', '김새봄')
  server.world.faults = [
    { route: 'PATCH /user/me/edit/', status: 400, body: { detail: '사용할 수 없는 이름입니다.' } },
  ]
  await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(toasts()).toContain('사용할 수 없는 이름입니다.'))
  expect(closed).not.toHaveBeenCalled()

  await page.get('form').trigger('submit')
  await vi.waitFor(() => expect(closed).toHaveBeenCalledWith(false))
  expect([stored().user_name, stored().phone_number, user.userInfo?.user_name]).toEqual([
    '김새봄',
    '01000000001',
    '김새봄',
  ])
})

test('details that could not be loaded cannot be saved, but the password can be changed', async () => {
  await server.signIn('owner')
  server.world.faults = [{ route: 'GET /user/me/', status: 500 }]
  await mountApp(UserSettingsModal, { modelValue: true })
  await vi.waitFor(() => expect(page.text()).toContain('계정 정보를 불러오지 못했습니다.'))
  expect(button('저장').disabled).toBe(true)
  await press('보안')
  expect(button('비밀번호 변경').disabled).toBe(false)
})

test('a new password keeps the user signed in, with a new session', async () => {
  await open('password')
  const { version } = authSession
  await press('비밀번호 변경')
  await fill('기존 비밀번호', 'wrong')
  await fill('새 비밀번호', 'orvena2026')
  await page.get('#password-change').trigger('submit')
  await vi.waitFor(() => expect(toasts()).toContain('현재 비밀번호가 일치하지 않습니다.'))

  await fill('기존 비밀번호', 'orvena')
  await page.get('#password-change').trigger('submit')
  await vi.waitFor(() => expect(toasts()).toContain('변경 완료'))
  expect([stored().password, authSession.version]).toEqual(['orvena2026', version + 1])
  expect((await apiClient.get('/user/me/')).status).toBe(200)
})

test('a password change without a response is reported as unclear', async () => {
  await open('password')
  await press('비밀번호 변경')
  await fill('기존 비밀번호', 'orvena')
  await fill('새 비밀번호', 'orvena2026')
  server.world.faults = [{ route: 'POST /user/password-change/', lost: true }]
  await page.get('#password-change').trigger('submit')
  await vi.waitFor(() => expect(toasts().join()).toContain('비밀번호가 변경되었는지 확인하지 못했습니다.'))
})

test('a deleted account leaves no data behind, even if its session has ended meanwhile', async () => {
  const { router } = await open('security')
  localStorage.setItem('nm-theme', 'dark')
  await press('계정 삭제')
  await vi.waitFor(() => expect(page.text()).toMatch(/관리자로 운영하는 기관: .*한빛 태권도/))
  await press('계속')
  await vi.waitFor(() => expect(page.text()).toContain('계정 삭제 확인'))
  await fill('확인 문구', '탈퇴합니다 ')
  await fill('비밀번호', 'orvena')
  expect(button('계정 삭제').disabled).toBe(true)

  await fill('확인 문구', '탈퇴합니다')
  const deletion = server.hold('DELETE /user/delete/')
  await press('계정 삭제')
  await deletion.asked
  pauseSession('1')
  deletion.release()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'))
  await vi.waitFor(() => expect(sessionPause.value).toBeUndefined())
  expect([localStorage.length, sessionStorage.length, authSession.getAccess()]).toEqual([0, 0, ''])
  expect(server.world.rows(accounts).rows.some(({ id }) => id === 1)).toBe(false)
})
