import { shopProducts, shopPurchases } from '../local-server/tables/shop'
import { expect, test } from './server.ts'
import { enterAccount } from './signIn.ts'

test.use({ isShopOpen: true })

test('a customer finds products without an account, orders them after signing in, and pays once', async ({
  page,
  server,
}) => {
  await page.goto('/shop')
  await page.getByRole('button', { name: '도복·무도 용품 › 띠' }).click()
  await page.getByRole('link', { name: /^흰 띠 1 / }).click()
  await page.getByRole('button', { name: '장바구니 담기' }).dblclick()
  await expect(page.getByText('장바구니에 담았습니다.')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '전체', exact: true }).click()
  await page.getByRole('textbox', { name: '상품 검색' }).fill('기본 도복')
  await page.getByRole('link', { name: /^기본 도복 6 / }).click()
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: '130호' }).click()
  await page.getByLabel('수량').fill('2')
  await page.getByRole('button', { name: '장바구니 담기' }).click()
  await page.getByRole('link', { name: /장바구니 3/ }).click()

  await page.getByRole('link', { name: '오르베나 계정으로 로그인' }).click()
  await enterAccount(page, 'newcomer')
  await page.waitForURL('**/shop/cart')
  await page.getByRole('link', { name: '주문하기' }).click()
  await page.getByRole('switch', { name: '주문자와 동일' }).click()
  await page.getByLabel('우편번호').fill('04524')
  await page.getByRole('textbox', { name: /^주소/ }).fill('서울특별시 중구 세종대로 110')
  const pay = page.getByRole('button', { name: /원 결제하기$/ })
  await pay.click()
  await expect(page.getByText('주문 내용 확인 및 개인정보 처리에 동의해 주세요.')).toBeInViewport()
  await page.getByRole('checkbox', { name: /동의합니다/ }).check()
  const [amount] = (await pay.textContent())!.match(/[\d,]+/)!
  await pay.dblclick()

  // The payment service can't be reached from here, so the order stays open. Simulate the service's return by its address.
  await page.getByRole('button', { name: '결제 취소' }).click()
  await page.waitForURL('**/shop/orders/local-*')
  await expect(page.getByText('아직 결제가 확인되지 않았습니다.')).toBeVisible()
  await page.goto(`${page.url()}?receipt_id=r1&event=confirm`)
  await expect(page.getByText('상품 준비 중')).toBeVisible()
  await expect(page).toHaveURL(/local-\d+$/)
  await page.getByRole('link', { name: '장바구니' }).first().click()
  await expect(page.getByText('장바구니가 비어 있습니다.')).toBeVisible()
  const bought = server.world.rows(shopPurchases).rows.filter(({ user }) => user === 7)
  expect(bought.map((one) => [one.paid, one.amount.toLocaleString('ko-KR')])).toEqual([[true, amount]])
})

test('a seller’s description neither runs code nor covers the page', async ({ page, server }) => {
  const hostile = [
    '<p style="position:fixed;inset:0;background:red">덮는 글</p>',
    '<div class="fixed inset-0 bg-default" id="app" onclick="hit=1">덮는 상자</div>',
    '<img src="x" onerror="hit=1"><img src="http://plain.example/a.png"><script>hit=1</script>',
    '<a href="java\nscript:hit=1">주소</a><iframe srcdoc="<script>parent.hit=1</script>"></iframe>',
    '<style>main{display:none}</style><form action="https://outside.example"><button>보내기</button></form>',
  ]
  server.world.rows(shopProducts).get(2).description_html = hostile.join('')
  await page.goto('/shop/products/p2')
  const text = page.locator('.rich-text')
  await expect(text).toContainText('덮는 상자')
  await expect(
    text.locator('[style], [class], [id], [onclick], [src], [href], script, iframe, form'),
  ).toHaveCount(0)
  await page.getByRole('button', { name: '장바구니 담기' }).click()
  await expect(page.getByText('장바구니에 담았습니다.')).toBeVisible()
  expect(await page.evaluate(() => 'hit' in window)).toBe(false)
})
