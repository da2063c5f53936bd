/*
 * Takes an application form from the request to the registered member. Staff create a link, a
 * guardian opens it in a separate phone context without an account, fills in the steps, signs and
 * submits, and staff then review the result and register the member from it. The two sides share
 * nothing but the link and what the server stores. What the guardian typed is checked again at the
 * end, in the file name, the registration form and the state of the request.
 */
import { pressAgain } from './pressAgain'
import { expect, test } from './server'
import { openAs } from './signIn'

test('a guardian fills in an application on a phone, and staff register the member without typing anything again', async ({
  page,
  browser,
  baseURL,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/forms')
  // Switch between both lists with the keyboard. Each list has its own header with the tabs.
  await page.getByRole('tab', { name: '요청 내역' }).focus()
  for (const [key, name] of [
    ['ArrowRight', '양식 관리'],
    ['ArrowLeft', '요청 내역'],
  ] as const) {
    await page.keyboard.press(key)
    await expect(page.getByRole('tab', { name })).toBeFocused()
  }
  await page.getByRole('button', { name: '작성 요청' }).click()
  await page.getByLabel('받는 사람 이름').fill('윤보라')
  await page.getByLabel('받는 사람 연락처').fill('01022223333')
  await page.getByRole('button', { name: '작성 링크 만들기' }).dblclick()
  const link = await page.getByLabel('작성 링크').inputValue()

  const phone = await browser.newContext({
    baseURL,
    viewport: { width: 390, height: 740 },
    isMobile: true,
    hasTouch: true,
  })
  const form = await phone.newPage()
  await form.goto(link)
  await form.getByRole('button', { name: '작성 시작' }).click()
  await form.getByLabel('회원 이름').fill('윤새별')
  await form.getByLabel('생년월일').fill('2017-05-02')
  await form.getByRole('combobox', { name: '성별' }).tap()
  await form.getByRole('option', { name: '여자' }).tap()
  await form.getByRole('button', { name: '다음' }).click()
  await expect(form.getByLabel('주 연락처', { exact: true })).toBeFocused()
  await form.getByLabel('주 연락처', { exact: true }).fill('010-2222-3333')
  await pressAgain(form.getByRole('button', { name: '다음' }))
  // The list of boxes is taken once and without waiting, so the step that contains them must
  // already be on the screen.
  for (const box of await form.getByRole('checkbox').all()) await box.tap()
  await pressAgain(form.getByRole('button', { name: '다음' }))
  await form.getByLabel('작성자 이름').fill('윤보라')
  await form.getByLabel('회원과의 관계').fill('어머니')
  const submit = form.getByRole('button', { name: '서명하고 제출' })
  const pad = form.getByRole('application')
  /** Draws a stroke, during which the area must not move. */
  async function sign() {
    // Scroll before measuring: both the measured box and the mouse positions are relative to the
    // visible part of the page, so a later scroll would put the stroke in the wrong place.
    await pad.scrollIntoViewIfNeeded()
    const area = (await pad.boundingBox())!
    await form.mouse.move(area.x + 40, area.y + 30)
    await form.mouse.down()
    // Eight moves in between make this a drawn line rather than one jump.
    await form.mouse.move(area.x + 160, area.y + 70, { steps: 8 })
    await form.mouse.up()
    expect(await pad.boundingBox()).toEqual(area)
  }
  // Submitting without a signature must show a message. Drawing one makes that message go away.
  await submit.click()
  await expect(form.getByText('서명 영역에 서명해 주세요.')).toBeVisible()
  await sign()
  await expect(form.getByText('서명 영역에 서명해 주세요.')).toHaveCount(0)
  // A signature belongs to the answers it was given for. Changing one of them afterwards makes it
  // void, and a new one is asked for.
  await form.getByLabel('회원과의 관계').fill('외할머니')
  await expect(form.getByText('다시 서명해 주세요.')).toBeVisible()
  await sign()
  await expect(form.getByText('다시 서명해 주세요.')).toHaveCount(0)
  // The request arrives, but its response is lost.
  await form.route('**/documents/forms/public/**', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await submit.click()
  await expect(form.getByText('제출 결과를 확인하지 못했습니다.')).toBeVisible()
  // Let the requests through again, or the second attempt would be lost like the first. The server
  // has already received the first one, so it now gets the same submission once more.
  await form.unroute('**/documents/forms/public/**')
  await pressAgain(submit)
  await expect(form.getByText('신청서가 제출되었습니다.')).toBeVisible()
  await phone.close()

  await page.goto('/center/A1/extensions/forms')
  await page.getByRole('row', { name: '윤보라' }).getByRole('button', { name: '내용 검토' }).click()
  await expect(page.getByRole('img', { name: '제출한 서명' })).toBeVisible()
  // Start waiting before the click and await later. A download that begins at once could otherwise
  // be missed.
  const file = page.waitForEvent('download')
  await page.getByRole('button', { name: '제출 원본 PDF' }).click()
  expect((await file).suggestedFilename()).toBe('윤보라_회원 가입 신청서.pdf')
  await page.getByRole('link', { name: '신규 회원으로 등록' }).click()
  // The name comes from the guardian's form, and staff save without typing it.
  await expect(page.getByRole('textbox', { name: '이름' })).toHaveValue('윤새별')
  await page.getByRole('button', { name: '저장' }).dblclick()
  await expect(page.getByText('회원 등록 완료')).toBeVisible()
  await page.goto('/center/A1/extensions/forms')
  await expect(page.getByRole('row', { name: '윤보라' })).toContainText('처리 완료')
})
