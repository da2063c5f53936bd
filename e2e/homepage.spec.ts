/*
 * Creates a centre's first homepage and publishes it, with a photo that carries a location. The
 * photo is drawn inside the browser and handed to the file input there, then the uploaded picture
 * is fetched again to see that the location is gone. Texts are checked in the preview before the
 * homepage goes public.
 */
import { expect, test } from './server'
import { openAs } from './signIn'

/** Draws a photo of 12 million pixels, with the place where it was taken written into the file. */
const takePhoto = async () => {
  // This function runs in the page, not in the test, so it can use the browser's canvas but
  // nothing declared in this file.
  const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 })
  const context = canvas.getContext('2d')!
  for (let y = 0; y < 3000; y += 50) {
    context.fillStyle = `hsl(${y / 10} 60% 60%)`
    context.fillRect(0, y, 4000, 50)
  }
  const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.9))
  const bytes = [...new Uint8Array(await drawn!.arrayBuffer())]
  const place = [...'Exif\0\0GPS 37.55 126.91'].map((letter) => letter.charCodeAt(0))
  // Puts an Exif segment right after the two bytes that start a JPEG, and drops those two from the
  // drawn file. The segment's length counts its own two bytes: 22 letters give 24. The high byte
  // is fixed at 0, so the text must not exceed 253 letters.
  const photo = new Uint8Array([0xff, 0xd8, 0xff, 0xe1, 0, place.length + 2, ...place, ...bytes.slice(2)])
  const chosen = new DataTransfer()
  chosen.items.add(new File([photo], '도장.jpg', { type: 'image/jpeg' }))
  return chosen
}

test('a centre creates its first homepage with address, texts and a photo, previews and publishes it', async ({
  page,
}) => {
  await openAs(page, 'owner', '/center/B2/extensions')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('홈페이지 사용 시작')
  await page.getByLabel('홈페이지 주소 이름').fill('SoriSaem')
  await press('중복 확인')
  await expect(page.getByText('사용할 수 있는 주소입니다.', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '만들기' }).dblclick()

  await page.getByLabel('한 줄 소개').fill('소리로 크는 아이들')
  await press('사진 선택')
  await page.getByLabel('새 사진 설명').fill('햇살이 드는 연습실')
  // Keep a handle, because a DataTransfer with a file can't be copied out of the page as plain
  // data.
  const chosen = await page.evaluateHandle(takePhoto)
  await page.locator('input[type=file]').evaluate((input: HTMLInputElement, { files }) => {
    input.files = files
    // Setting the files by script fires no event, so the page has to be told.
    input.dispatchEvent(new Event('change', { bubbles: true }))
  }, chosen)
  const photo = page.getByRole('group', { name: '대표 사진' }).getByRole('img')
  await expect(photo).toBeVisible()
  const published = await (await page.request.get((await photo.getAttribute('src'))!)).body()
  // Searches the raw bytes of the served picture, where the text would be readable if the segment
  // had been kept.
  expect(published.includes('GPS 37.55')).toBe(false)

  await page.getByRole('button', { name: '저장하고 다음' }).dblclick()
  await press('미리보기')
  const preview = page.frameLocator('iframe[title="홈페이지 미리보기"]')
  await expect(preview.getByText('소리로 크는 아이들')).toBeVisible()
  await expect(page.getByText('미리보기를 불러오고 있습니다.')).toHaveCount(0)
  await press('닫기')

  await press('공개 전환')
  await page.getByRole('button', { name: '공개하기' }).dblclick()
  await expect(page.getByText('저장한 내용을 홈페이지에 반영했습니다.', { exact: true })).toBeVisible()
  await expect(page.getByRole('link', { name: /^https:\/\/sorisaem\./ })).toBeVisible()
})
