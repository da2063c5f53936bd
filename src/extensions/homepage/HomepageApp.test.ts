import { expect, it, vi } from 'vitest'
import { homepages } from '../../../local-server/tables/homepage'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, notices, press, says } from '../../../tests/page'
import HomepageApp from './HomepageApp.vue'

const server = useLocalServer()
const stored = (center = 'A1') => server.world.rows(homepages, center).rows[0]!
const text = () => document.body.textContent
const isMarkedAsEdited = () =>
  [...document.querySelectorAll('[role=status]')].some(
    (one) => one.textContent.trim() === '변경사항이 있습니다',
  )
const fault = (route: string, more: object) => server.world.faults.push({ route, ...more })
/** Changes the homepage as a colleague would. */
const elsewhere = (tagline: string) => {
  stored().content.tagline = tagline
  stored().revision++
}

async function open(query = '', center = 'A1') {
  await server.signIn('owner', center)
  const { router } = await mountApp(HomepageApp, {}, `/center/${center}/extensions/homepage${query}`)
  await settled()
  return router
}

it('saves edits before publishing, and publishes nothing if saving fails', async () => {
  await open()
  expect(isMarkedAsEdited()).toBe(false)
  await fill('한 줄 소개', '새 문구')
  expect(isMarkedAsEdited()).toBe(true)

  fault('PATCH /homepage/site/', { status: 502 })
  await press('홈페이지에 반영')
  await press('반영하기')
  await says('서버 오류로 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.')
  expect(stored().published!.content.tagline).not.toBe('새 문구')

  await press('반영하기')
  await vi.waitFor(() => expect(notices()).toEqual(['저장한 내용을 홈페이지에 반영했습니다.']))
  expect(stored().published!.content).toMatchObject({ tagline: '새 문구', booking_label: '체험 예약' })
  await vi.waitFor(() => expect(buttons('홈페이지에 반영')).toEqual([]))
  expect(isMarkedAsEdited()).toBe(false)
})

it.each(['디자인·표시 순서', '자주 묻는 질문'])(
  '%s: keeps the focus on an item that moves to the end of its list',
  async (name) => {
    await open()
    await press(name)
    const named = () => document.activeElement?.getAttribute('aria-label')
    const arrow = await vi.waitFor(() => {
      const arrows = buttons(/아래로 이동$/)
      expect(arrows.at(-1), 'a long list is drawn in parts').toHaveProperty('disabled', true)
      return arrows.at(-2)!
    })
    const label = arrow.getAttribute('aria-label')!
    arrow.focus()
    arrow.click()
    await vi.waitFor(() => expect(named()).toBe(label.replace('아래로', '위로')))
    const up = label.replace('아래로', '위로')
    await press(up)
    await settled()
    // If the list has only two items, the moved one is first again. Its "위로" button is then disabled, so "아래로" has the focus.
    expect(named()).toBe(button(up).disabled ? label : up)
  },
)

it('keeps unsaved texts after a colleague’s change until the user discards them', async () => {
  await open()
  await fill('한 줄 소개', '내 문구')
  elsewhere('동료의 문구')
  await press('미리보기')
  await says('다른 화면에서 변경되었습니다. 현재 입력은 유지됩니다.')
  expect(field('한 줄 소개').value).toBe('내 문구')

  await press('최신 내용 불러오기')
  fault('GET /homepage/site/', { status: 500 })
  await press('최신 내용 불러오기')
  await says('서버 오류로 처리하지 못했습니다.')
  expect(field('한 줄 소개').value).toBe('내 문구')

  await press('최신 내용 불러오기')
  await vi.waitFor(() => expect(field('한 줄 소개').value).toBe('동료의 문구'))
  await settled()
  expect(isMarkedAsEdited()).toBe(false)
  expect(text()).not.toContain('다른 화면에서 변경되었습니다.')
})

it('guides through the tabs of a new homepage, saves at each, and ends at publishing', async () => {
  const router = await open('?setup=1&from=list')
  const scrolled = vi.spyOn(Element.prototype, 'scrollIntoView')
  await press('저장하고 다음')
  await settled()
  expect(scrolled.mock.contexts.at(-1)).toBe(button('방문 통계').parentElement!.parentElement)
  expect(stored().revision).toBe(12)
  expect(button('2. 기관 소개').getAttribute('aria-current')).toBe('true')
  await fill('소개 제목', '새 제목')
  await press('저장하고 다음')
  await vi.waitFor(() => expect(stored().content.intro_title).toBe('새 제목'))
  await press('14. 작성 현황')
  await press('저장하고 공개 설정')
  await says('사진 6 / 20장 사용')
  expect(router.currentRoute.value.query).toEqual({ from: 'list' })
})

it('opens the statistics from a link once', async () => {
  const router = await open('?view=statistics')
  await says('페이지 방문412')
  expect(router.currentRoute.value.query).toEqual({})
})

it('asks before unsaved texts are left, and not after saving', async () => {
  const router = await open()
  await fill('한 줄 소개', '새 문구')
  void router.push('/center/A1/extensions')
  await press('계속 작성')
  expect(router.currentRoute.value.path).toBe('/center/A1/extensions/homepage')
  await press('홈페이지 설정')
  await says('사진 제공량')
  await router.push('/center/A1/extensions')
  expect(router.currentRoute.value.path).toBe('/center/A1/extensions')
})

it('explains where to begin in a centre without a homepage, and how to retry', async () => {
  fault('GET /homepage/status/', { status: 500 })
  await open('', 'B2')
  await press('다시 불러오기')
  await says('도구 목록에서 홈페이지 사용 상태를 확인해 주세요.')
})

it('removes a photo that a colleague has deleted from the texts before saving', async () => {
  await open()
  await press('검색·공유 설정')
  await press('사진 선택')
  await press('승급 심사 날 선택')
  await settled()
  const store = (await import('./store')).useHomepageStore()
  store.removeAsset(5)
  await press('미리보기')
  await vi.waitFor(() => expect(stored().revision).toBe(13))
  expect(stored().content.seo_image).toBeNull()
})

it('starts over after a reset that was confirmed with the address', async () => {
  await open('?view=settings')
  await press('홈페이지 초기화')
  await fill('주소 이름 확인', 'Hanbit')
  expect(button('초기화').disabled).toBe(true)
  await fill('주소 이름 확인', 'hanbit')
  await press('초기화')
  await vi.waitFor(() => expect(notices()).toEqual(['홈페이지를 초기화하고 비공개로 전환했습니다.']))
  await settled()
  expect([field('한 줄 소개').value, stored().status, stored().assets.length]).toEqual(['', 'private', 6])
  expect(isMarkedAsEdited()).toBe(false)
})
