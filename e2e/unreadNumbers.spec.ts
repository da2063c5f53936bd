import { exams, participants } from '../local-server/tables/exams'
import { runs } from '../local-server/tables/transport'
import { pressAgain } from './pressAgain'
import { expect, test } from './server'
import { openAs } from './signIn'

test('a number that the browser cannot read is shown before anything is saved without it', async ({
  page,
  server,
}) => {
  const dialog = page.getByRole('dialog')
  const type = async (name: string, text: string) => {
    await page.getByRole('spinbutton', { name, exact: true }).fill('')
    await page.keyboard.type(text)
  }
  /** Clicks the button, and expects an error message and the focus back in the field. */
  const isRefused = async (name: string, button: string) => {
    await page.getByRole('button', { name: button, exact: true }).last().click()
    await expect(page.getByText(`${name}: 숫자로 입력해 주세요.`, { exact: true }).first()).toBeVisible()
    await expect(page.getByRole('spinbutton', { name, exact: true })).toBeFocused()
  }

  await openAs(page, 'owner', '/center/A1/extensions/exam-builder/1')
  await page.getByRole('button', { name: '검색 결과 전체 선택' }).click()
  await page.getByRole('button', { name: '일괄 처리' }).click()
  await page.getByRole('menuitem', { name: '답안 채점' }).click()
  await type('황소율 1번 점수', '2+')
  await isRefused('황소율 1번 점수', '저장 후 다음')
  // The field with "2+" is hidden now. Saving stores its number and drops the plus sign.
  await dialog.getByRole('tab', { name: '문항별 채점' }).click()
  await dialog.getByRole('button', { name: '저장', exact: true }).click()
  const [row] = server.world.rows(participants, 'A1').rows
  await expect.poll(() => Object.values(row!.grades)[0]!.score).toBe('2')

  await page.goto('/center/A1/extensions/exam-builder/2/edit')
  await page.getByRole('button', { name: '응시 기간·제한시간 설정' }).click()
  await type('제한시간 (분)', '50+')
  await isRefused('제한시간 (분)', '초안 저장')
  await type('제한시간 (분)', '50')
  await pressAgain(page.getByRole('button', { name: '초안 저장' }).last())
  const limit = () => server.world.rows(exams, 'A1').get(2).limit_minutes
  await expect.poll(() => String(limit())).toBe('50')

  await page.goto('/center/A1/extensions/evaluation-sheets/2?member=12')
  await type('품새 점수', '8+')
  await isRefused('품새 점수', '임시 저장')
  // A field that was marked as not applicable doesn't prevent saving.
  await page.getByRole('checkbox', { name: '품새 해당 없음' }).click()
  await page.getByRole('button', { name: '임시 저장' }).click()
  await expect(page.getByText('임시 저장했습니다.')).toBeVisible()

  await page.goto('/center/A1/transport/vehicles/1/sessions')
  await page.getByRole('row').getByRole('button', { name: '수정' }).first().click()
  const before = structuredClone(server.world.rows(runs, 'A1').rows)
  await type('이전(분)', '30-')
  await isRefused('이전(분)', '수정')
  expect(server.world.rows(runs, 'A1').rows).toEqual(before)
})
