import { afterEach, expect, it, vi } from 'vitest'
import type { HelpArticle } from '@/help/types'
import { buttons, press, says } from '../../../tests/page'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { stepsOf } from './articleSteps'
import HelpArticleModal from './HelpArticleModal.vue'

const server = useLocalServer()
afterEach(() => void delete window.desktopBridge)

const article = (changes: object) =>
  ({ conditions: [], tips: [], images: [], steps: [], ...changes }) as unknown as HelpArticle
const step = (changes: object = {}) => ({ title: '제목', text: '첫 줄\n\n둘째 줄', ...changes })

it('assigns conditions, tips and pictures to their steps', () => {
  const images = [0, 9, undefined, 2].map((afterStep, index) => ({ src: `/${index}`, alt: '', afterStep }))
  const views = stepsOf(
    article({
      steps: [step({ notes: ['노트'] }), step(), step()],
      conditions: ['조건'],
      tips: ['팁'],
      images,
    }),
  )
  expect(views.map((view) => view.images.map(({ src }) => src))).toEqual([['/0', '/2'], ['/3'], ['/1']])
  expect(views.map(({ notes }) => notes)).toEqual([['노트', '조건'], [], ['팁']])
  const [only] = stepsOf(article({ steps: [step({ notes: ['노트'] })], conditions: ['조건'], tips: ['팁'] }))
  expect(only!.notes).toEqual(['노트', '조건', '팁'])
})

it.each([
  [{}, ['첫 줄', '둘째 줄'], []],
  [{ displayText: '짧게' }, ['짧게'], ['첫 줄', '둘째 줄']],
  [{ diagram: { kind: 'flow', items: [] } }, [], ['첫 줄', '둘째 줄']],
])('shows %o at once, and the rest when expanded', (changes, paragraphs, detailParagraphs) =>
  expect(stepsOf(article({ steps: [step(changes)] }))[0]).toMatchObject({ paragraphs, detailParagraphs }),
)

it.each([
  ['owner', 'core-members', '/center/A1/help', '회원 이동'],
  ['owner', 'core-members', '/help', ''],
  // The lock page redirects while no kiosk runs.
  ['owner', 'core-self-attendance', '/center/A1/help', ''],
  ['staff', 'core-members', '/center/A1/help', '회원 이동'],
  ['member', 'core-members', '/center/A1/help', ''],
  ['driver', 'core-members', '/center/A1/help', ''],
  ['', 'core-members', '/center/A1/help', ''],
])('account "%s" is led from %s at %s to "%s"', async (account, id, address, label) => {
  if (account) await server.signIn(account)
  await mountApp(HelpArticleModal, {}, `${address}?help=${id}`)
  await says('최근 확인')
  await settled()
  expect(buttons(/이동$/).map((one) => one.textContent.trim())).toEqual(label ? [label] : [])
})

it('opens the screen and closes the article, and shows nothing for an unknown article', async () => {
  await server.signIn()
  const { router } = await mountApp(HelpArticleModal, {}, '/center/A1/help?help=core-members')
  await press('회원 이동')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/center/A1/member'))
  await router.push('/center/A1/member?help=unknown')
  await settled()
  expect(document.querySelector('[role="dialog"][data-state="open"]')).toBeNull()
})

it('enlarges a picture in the page in the desktop application, which opens no windows', async () => {
  Object.assign(window, { desktopBridge: { isDesktopShell: true } })
  await mountApp(HelpArticleModal, {}, '/help?help=core-popbill-signup')
  await press('연동회원이 선택된 가입 유형 이미지 크게 보기')
  await says('사진 보기')
})
