import { expect, test } from './server'

test('a person signs up, changes the password and deletes the account', async ({ page }) => {
  await page.goto('/login')
  await page.getByRole('link', { name: '회원가입' }).click()
  // Wait for the form: until then the sign-in page is shown, which also has a field "아이디".
  await expect(page.getByRole('heading', { name: '회원가입' })).toBeVisible()
  const details = {
    아이디: 'saebyeok',
    이메일: 'saebyeok@example.com',
    비밀번호: 'orvena2026',
    '비밀번호 확인': 'orvena2026',
    이름: '오새벽',
    전화번호: '01012345678',
  }
  for (const [label, value] of Object.entries(details))
    await page.getByLabel(label, { exact: true }).fill(value)
  await page.getByLabel('이용약관에 동의 (필수)').check()
  await page.getByRole('button', { name: '개인정보 처리방침 보기' }).click()
  await expect(page.getByRole('dialog')).toContainText('1. 수집하는 개인정보 항목')
  await page.keyboard.press('Escape')
  await page.getByLabel('개인정보 처리방침에 동의 (필수)').check()
  await page.getByRole('button', { name: '회원가입' }).click()
  await expect(page).toHaveURL(/\/select-center/)

  await page.getByRole('button', { name: '내 정보' }).click()
  await page.getByRole('menuitem', { name: '내 정보' }).click()
  await page.getByRole('tab', { name: '보안' }).click()
  await page.getByRole('button', { name: '비밀번호 변경' }).click()
  await page.getByLabel('기존 비밀번호').fill('orvena2026')
  await page.getByLabel('새 비밀번호').fill('orvena2027')
  await page.getByRole('button', { name: '변경', exact: true }).click()
  await expect(page.getByText('변경 완료', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: '계정 삭제' }).click()
  await page.getByRole('button', { name: '계속' }).click()
  await page.getByLabel('확인 문구').fill('탈퇴합니다')
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena2027')
  await page.getByRole('dialog').getByRole('button', { name: '계정 삭제' }).click()
  await expect(page).toHaveURL(/\/login$/)
  expect(await page.evaluate(() => ({ ...localStorage }))).toEqual({})
})

test('after a refused sign-in the password can be typed again at once', async ({ page, server }) => {
  const refusal = server.hold('POST /user/login/', { status: 401 })
  await page.goto('/login')
  await page.getByLabel('아이디').fill('owner')
  await page.getByLabel('비밀번호', { exact: true }).fill('orven')
  await page.keyboard.press('Enter')
  await refusal.asked
  refusal.release()
  await expect(page.getByRole('alert')).toBeVisible()
  await page.keyboard.press('End')
  await page.keyboard.type('a')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/\/select-center|\/center\//)
})
