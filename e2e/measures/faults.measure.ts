// Three of ten requests fail, in six ways, while people register, pay and delete: is every record there once?
import type { Locator, Page, Route } from '@playwright/test'
import { inventoryItems } from '../../local-server/tables/inventory'
import { members } from '../../local-server/tables/members'
import { scheduledSms } from '../../local-server/tables/messages'
import { payments } from '../../local-server/tables/payments'
import { prospects } from '../../local-server/tables/prospects'
import { daysLater, todayInSeoul } from '../../src/utils/dates'
import { expect, test } from '../server'
import { openAs } from '../signIn'

const RATE = 0.3

const faults: Record<string, (route: Route) => unknown> = {
  'never reaches the server': (route) => route.abort('connectionreset'),
  'is carried out, but its answer is lost': async (route) => {
    await route.fetch()
    await route.abort('connectionreset')
  },
  'takes two seconds': async (route) => {
    const response = await route.fetch()
    await new Promise((done) => setTimeout(done, 2000))
    await route.fulfill({ response })
  },
  'meets a busy server': (route) => route.fulfill({ status: 503, json: { detail: 'busy' } }),
  "gets a gateway's page": (route) =>
    route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>502 Bad Gateway</h1>' }),
  'comes with a token that has run out': (route) =>
    /refresh/.test(route.request().url())
      ? route.continue()
      : route.fulfill({ status: 401, json: { detail: 'expired' } }),
}

/** Makes requests fail until the returned function is called, which prints how often each fault happened. */
async function letRequestsFail(page: Page) {
  const told: Record<string, number> = {}
  await page.route('**/api/**', (route) => {
    if (Math.random() > RATE) return route.continue()
    const [name, fail] = Object.entries(faults)[Math.floor(Math.random() * Object.keys(faults).length)]!
    told[name] = (told[name] ?? 0) + 1
    return fail(route)
  })
  return async () => {
    await page.unrouteAll({ behavior: 'wait' })
    console.table(told)
  }
}

/** Clicks whatever the screen offers, as people do, until `done` is visible. */
async function insist(page: Page, done: Locator, button?: Locator) {
  const question = (name: string, answer: string) =>
    page.getByRole('dialog', { name }).getByRole('button', { name: answer })
  const presses = [
    question('다시 등록할까요?', '취소'),
    question('이미 등록되어 있습니다', '등록된 내용 보기'),
    // Asked because there is already a payment for this lesson. Confirm it: each payment has its own amount.
    question('이대로 저장할까요?', '그래도 저장'),
    page.getByRole('button', { name: '최신 수량 확인' }),
    page.getByRole('button', { name: /다시 (시도|불러오기|조회|확인)$/ }),
    ...(button ? [button.and(page.locator(':enabled'))] : []),
  ].map((one) => one.first())
  for (let press = 0; press < 100; press++) {
    await presses
      .reduce((any, one) => any.or(one), done)
      .first()
      .waitFor()
    if (await done.first().isVisible()) return
    for (const one of presses)
      if (await one.isVisible()) {
        await one.click({ timeout: 3000 }).catch(() => {})
        break
      }
  }
  throw new Error(`In vain: ${done}`)
}

const NAMES = Array.from({ length: 10 }, (_, index) => `윤새별${index}`)
const isNew = (name: string) => name.startsWith('윤새별')

test('prospects are registered once each, and deleted', async ({ page, server }) => {
  const kept = () => server.world.rows(prospects, 'A1').rows.map(({ name }) => name)
  await openAs(page, 'owner', '/center/A1/prospect')
  const open = page.getByRole('button', { name: '예비 회원 등록' })
  await open.waitFor()
  const end = await letRequestsFail(page)
  const dialog = page.getByRole('dialog', { name: '예비 회원' })
  const save = dialog.getByRole('button', { name: '저장' })
  for (const name of NAMES) {
    await open.click()
    await dialog.getByRole('textbox', { name: '이름' }).fill(name)
    const earlier = page.getByRole('dialog', { name, exact: true })
    await insist(page, page.getByRole('row', { name }).or(earlier), save)
    if (await earlier.isVisible()) await earlier.getByRole('button', { name: '닫기' }).first().click()
  }
  expect(kept().filter(isNew).toSorted()).toEqual(NAMES)

  const count = kept().length
  for (const name of NAMES) {
    const others = page.locator('tbody:has(td[data-cell=name] button)').filter({ hasNotText: name })
    const place = page.getByRole('row', { name }).or(page.getByRole('dialog'))
    await insist(page, others, place.getByRole('button', { name: '삭제' }))
  }
  expect(kept().filter(isNew)).toEqual([])
  expect(kept()).toHaveLength(count - NAMES.length)
  await end()
})

test('members are registered once each', async ({ page, server }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const open = page.getByRole('link', { name: '회원 등록' })
  await open.waitFor()
  const end = await letRequestsFail(page)
  for (const name of NAMES) {
    await insist(page, open)
    await open.click()
    await page.getByRole('textbox', { name: '이름' }).fill(name)
    const wayBack = page.getByRole('button', { name: '목록 이동' })
    const record = page.getByRole('heading', { name })
    await insist(page, wayBack.or(record), page.getByRole('button', { name: '저장' }))
    if (await wayBack.isVisible()) await wayBack.click()
    else await page.getByRole('link', { name: '회원', exact: true }).first().click()
  }
  const kept = server.world.rows(members, 'A1').rows.map(({ name }) => name)
  expect(kept.filter(isNew).toSorted()).toEqual(NAMES)
  await end()
})

test('each payment is recorded only once if people check when asked to', async ({ page, server }) => {
  await openAs(page, 'owner', '/center/A1/payment')
  await page.getByRole('textbox', { name: '검색' }).waitFor()
  const end = await letRequestsFail(page)
  const amounts = NAMES.map((_, index) => 700_001 + index)
  const item = page.getByRole('list', { name: '수업별 납부 항목' }).getByRole('listitem')
  const receipt = page.getByRole('dialog', { name: '납부 완료 알림' })
  const look = page.getByRole('button', { name: '수납 내역 확인' })
  async function record(amount: number) {
    await page.goto('/center/A1/payment/create?member_id=2&lesson_id=3&payment_type=count')
    await insist(page, item)
    await item.getByLabel('등록 횟수').fill('10')
    await item.getByRole('textbox', { name: '금액' }).fill(String(amount))
    await insist(page, receipt.or(look), page.getByRole('button', { name: '저장' }))
    if (await receipt.isVisible()) return
    await look.click()
    await page.getByRole('textbox', { name: '검색' }).fill('한하은')
    await insist(page, page.getByRole('row', { name: '한하은' }))
    if (!(await page.getByRole('row', { name: amount.toLocaleString() }).count())) await record(amount)
  }
  for (const amount of amounts) await record(amount)
  const kept = server.world.rows(payments, 'A1').rows.map((row) => Number(row.amount))
  expect(kept.filter((amount) => amounts.includes(amount)).toSorted()).toEqual(amounts)
  await end()
})

test('each item is counted only once, on a server that refuses a repeated request because its revision is outdated', async ({
  page,
  server,
}) => {
  server.world.checksKeysLast = true
  const [before] = ofMitts()
  function ofMitts() {
    const { balances } = server.world.rows(inventoryItems, 'A1').rows.find(({ name }) => name === '미트')!
    return balances.map(({ available }) => available)
  }
  await openAs(page, 'owner', '/center/A1/extensions/inventory')
  const item = page.getByRole('button', { name: '미트', exact: true })
  await item.waitFor()
  const end = await letRequestsFail(page)
  const dialog = page.getByRole('dialog')
  for (const _name of NAMES) {
    const quantity = dialog
      .getByRole('textbox', { name: '수량' })
      .or(dialog.getByRole('spinbutton', { name: '수량' }))
    await insist(page, quantity, item.or(dialog.getByRole('button', { name: '입고', exact: true })))
    await quantity.fill('3')
    const save = dialog.getByRole('button', { name: '입고 처리' })
    await insist(page, page.getByText('입고 처리를 완료했습니다.'), save)
    await expect(dialog).toHaveCount(0)
    await expect(page.getByText('입고 처리를 완료했습니다.')).toHaveCount(0, { timeout: 15_000 })
  }
  expect(ofMitts()[0]).toBe(before! + 3 * NAMES.length)
  await end()
})

test('each scheduled message is stored only once, on a server that checks the points before it recognises a repeated request', async ({
  page,
  server,
}) => {
  server.world.checksKeysLast = true
  await openAs(page, 'owner', '/center/A1/notification/reservations')
  const compose = page.getByRole('link', { name: '문자 발송' })
  await compose.waitFor()
  const end = await letRequestsFail(page)
  const day = daysLater(todayInSeoul(), 1).replaceAll('-', '')
  for (const name of NAMES) {
    const message = page.getByLabel('메시지')
    await page.goto('/center/A1/notification/send')
    await insist(page, message)
    await page.getByLabel('전화번호 직접 입력').fill('01011110001')
    await page.getByRole('button', { name: '추가', exact: true }).click()
    await message.fill(`${name} 휴강`)
    await page.getByRole('radio', { name: '예약' }).check()
    await page.getByRole('group', { name: '예약 날짜/시간' }).getByRole('spinbutton').first().click()
    await page.keyboard.type(`${day}0930`)
    const save = page.getByRole('button', { name: /^(예약|같은 요청 다시 시도)$/ })
    await insist(page, compose, save)
  }
  const waiting = server.world.rows(scheduledSms, 'A1').rows.map((row) => row.message.replace(' 휴강', ''))
  expect(waiting.filter((name) => NAMES.includes(name))).toEqual(NAMES)
  await end()
})
