/*
 * Follows a password reset link from the request to the changed password, and checks the page with
 * a refused and an incomplete link. The id and token come from the path, and the submit helper
 * fills in the two password fields in order. The first test shares one session throughout, so it
 * can show that refused attempts leave it alone and the successful one ends it.
 */
import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { accounts, resets } from '../../../local-server/tables/accounts'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { requestPasswordReset } from '@/api/accounts'
import { authSession } from '@/core/session/authSession'
import ResetConfirm from './ResetConfirm.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const fields = () => page.findAll<HTMLInputElement>('input')
/**
 * Throws when there is no alert, so a test for its absence has to use page.find itself.
 */
const alert = () => page.find('[role=alert]').text()

async function submit(password: string, repeated = password) {
  await fields()[0]!.setValue(password)
  await fields()[1]!.setValue(repeated)
  await page.get('form').trigger('submit')
}

test('a mailed link sets the new password once and signs this device out', async () => {
  // Signed in first, so that the empty token at the end proves a sign-out.
  await server.signIn('owner')
  vi.spyOn(console, 'info').mockReturnValue()
  await requestPasswordReset('owner@example.com')
  // Reads the token from the server's table in place of opening the mail.
  const { token } = server.world.rows(resets).get(1)
  const address = `/reset-password/1/${token}?next=/help`
  await mountApp(ResetConfirm, {}, address)

  await submit('orvena2026', 'orvena2027')
  expect(page.text()).toContain('비밀번호가 일치하지 않습니다.')
  // Digits alone are refused, and the same link still works for the next attempt.
  await submit('12345678')
  await vi.waitFor(() => expect(page.text()).toContain('영문과 숫자를 함께'))
  expect(authSession.getAccess()).not.toBe('')

  await submit('orvena2026')
  await vi.waitFor(() => expect(page.text()).toContain('비밀번호가 변경되었습니다.'))
  expect([server.world.rows(accounts).get(1).password, authSession.getAccess()]).toEqual(['orvena2026', ''])
  expect(page.get('a').attributes('href')).toBe('/login?next=/help')
})

test('says that a link was used and offers a new one, and starts again for another link', async () => {
  const { router } = await mountApp(ResetConfirm, {}, '/reset-password/1/used')
  await submit('orvena2026')
  await vi.waitFor(() => expect(alert()).toContain('재설정 링크가 유효하지 않거나 만료되었습니다.'))
  expect(page.text()).toContain('재설정 링크 다시 받기')
  expect(fields()[0]!.element.value).toBe('orvena2026')

  // Only the token in the path changes here, so the page has to empty its fields and drop the
  // alert for the new link.
  await router.push('/reset-password/1/other')
  expect([fields()[0]!.element.value, page.find('[role=alert]').exists()]).toEqual(['', false])
})

test('offers no form for an incomplete link', async () => {
  // The path has one part where the id and the token should be, so the page shows an alert and no
  // inputs.
  await mountApp(ResetConfirm, {}, '/reset-password/half?next=/help')
  expect(alert()).toBe('재설정 링크를 확인해 주세요. 이메일에서 받은 링크 전체를 열어 주세요.')
  expect(fields()).toHaveLength(0)
})
