import { expect, test } from './server'
import { enterAccount } from './signIn'

test('a centre links its Google account on the second try and keeps its unsaved input', async ({ page }) => {
  await page.goto('/center/B2/center/setting')
  await enterAccount(page, 'owner', { remembered: true })
  await page.getByLabel('상호명').fill('소리샘 음악학원 본원')
  await page.getByRole('tab', { name: '연동 정보' }).click()

  const drive = page.getByRole('region', { name: '구글 드라이브 연동' })
  const goToGoogle = async () => {
    await drive.getByRole('button', { name: '연동 시작' }).click()
    await page.getByRole('button', { name: '연동 화면 열기' }).click()
  }
  await goToGoogle()
  await page.getByRole('link', { name: '취소' }).click()
  await expect(drive.getByRole('status')).toHaveText('Google 연결을 취소했습니다. 다시 시작할 수 있습니다.')
  await goToGoogle()
  await page.getByRole('link', { name: '허용' }).click()
  await expect(drive.getByText('연동 완료', { exact: true })).toBeVisible()
  await expect(page).toHaveURL(/\/center\/setting\?tab=integration$/)

  await page.getByRole('tab', { name: '기본 정보' }).click()
  await expect(page.getByLabel('상호명')).toHaveValue('소리샘 음악학원 본원')
  await expect(page.getByRole('complementary')).toContainText('소리샘 음악학원 본원')
})
