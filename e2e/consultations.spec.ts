import { consultations } from '../local-server/tables/consultations'
import { expect, test } from './server'
import { openAs } from './signIn'

test('records a talk with a prospect, corrects it and marks it as held', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/consultation')
  await page.getByRole('link', { name: '상담 등록' }).click()

  await page.getByRole('combobox', { name: '회원 선택' }).fill('류도윤')
  await page.getByRole('option', { name: '류도윤' }).click()
  await page.getByRole('button', { name: '날짜 초기화' }).click()
  await page.keyboard.type('20280229')
  await expect(page.getByRole('spinbutton', { name: '일', exact: true })).toHaveText('29')
  await page.keyboard.type('0930')
  await page.getByRole('combobox', { name: '태그', exact: true }).click()
  await page.getByRole('option', { name: '신규 상담' }).click()
  await page.keyboard.press('Escape')
  const content = page.getByRole('textbox', { name: '상담 내용' })
  await content.click()
  await page.getByRole('button', { name: '굵게' }).click()
  await page.keyboard.insertText('체험 수업')
  await page.getByRole('button', { name: '저장' }).dblclick()

  const dialog = page.getByRole('dialog', { name: '상담 내용' })
  await expect(dialog.locator('strong')).toHaveText('체험 수업')
  await expect(dialog).toContainText('2028-02-29 09:30')
  await expect(page).toHaveURL(/\/consultation$/)
  await dialog.getByRole('button', { name: '수정' }).click()
  await page.getByRole('radio', { name: '상담 완료' }).click()
  await content.press('End')
  await page.keyboard.insertText(' 만족')
  await page.getByRole('button', { name: '수정' }).click()
  await expect(dialog.locator('strong')).toHaveText('체험 수업 만족')
  await expect(dialog).toContainText('상담 완료')

  await dialog.getByRole('button', { name: '닫기' }).click()
  await page.getByRole('textbox', { name: '검색' }).fill('체험 수업 만족')
  await expect(page.getByText('총 1건')).toBeVisible()
})

/** Each of these would run code, cover the page, lead to another site or imitate a part of the page. */
const HOSTILE = [
  '<a href="https://outside.example/" style="position:fixed;inset:0;z-index:99999;background:#fff">다시 로그인</a>',
  '<a href="https://outside.example/" class="fixed inset-0 z-[99999] bg-default" target="_top">다시 로그인</a>',
  '<p style="font-size:900px;margin:-2000px;text-align:center">큰 글</p>',
  '<span style="font-size:18px;transform:scale(50);background:url(https://outside.example/seen)">뻗은 글</span>',
  '<p style="width:300vw;height:300vh;display:flex;letter-spacing:-9em">넓은 글</p>',
  '<dialog open>열린 창</dialog><div popover id="box">덮개</div><details open ontoggle="hit=1">펼친 글</details>',
  '<p id="app" onclick="hit=1" role="alert" aria-label="경고" data-slot="overlay">속성</p>',
  '<form action="https://outside.example/"><input name="password" autofocus onfocus="hit=1"><button>보내기</button></form>',
  '<img src="x" onerror="hit=1"><svg><animate onbegin="hit=1" attributeName="x" dur="1s"></svg><video><source onerror="hit=1"></video>',
  '<a href="java\nscript:hit=1">주소 하나</a><a href="data:text/html,<script>hit=1</script>">주소 둘</a>',
  '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=x onerror=hit=1&gt;">',
  '<iframe srcdoc="<script>parent.hit=1</script>"></iframe><base href="https://outside.example/"><meta http-equiv="refresh" content="0;url=https://outside.example/">',
  '<style>[role=dialog]{display:none}</style><link rel="stylesheet" href="https://outside.example/a.css">',
]

test('formatted text written by others neither runs code nor covers the page', async ({ page, server }) => {
  const made = '<p style="text-align: center"><span style="font-size: 18px"><mark>예정</mark></span></p>'
  const content = [made, ...HOSTILE].join('')
  server.world.rows(consultations, 'A1').change(1, { content })
  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  await openAs(page, 'owner', '/center/A1/consultation?consultation=1')
  const dialog = page.getByRole('dialog', { name: '상담 내용' })
  const text = dialog.locator('.rich-text')
  await expect(text.locator('mark')).toHaveText('예정')
  expect(await text.innerHTML()).toContain(made)

  for (const link of await text.getByRole('link').all())
    expect(await link.evaluate((one: HTMLAnchorElement) => [one.target, one.rel, one.protocol])).toEqual([
      '_blank',
      'noopener noreferrer',
      'https:',
    ])
  const strange = await text.evaluate((frame) => {
    const { left, right } = frame.getBoundingClientRect()
    return [...frame.querySelectorAll('*')]
      .filter((one) => {
        const box = one.getBoundingClientRect()
        const names = one.getAttributeNames().filter((name) => !/^(href|target|rel|style)$/.test(name))
        const isMoved =
          getComputedStyle(one).position !== 'static' || box.left < left || box.right > right + 1
        return names.length || isMoved || one.matches('img, dialog, form, input, button, svg, iframe, style')
      })
      .map((one) => one.outerHTML)
  })
  expect(strange).toEqual([])
  await dialog.getByRole('button', { name: '닫기' }).click()
  await expect(dialog).toBeHidden()
  expect(await page.evaluate(() => 'hit' in window)).toBe(false)
  expect(requests.filter((address) => address.includes('outside.example'))).toEqual([])
})
