import { expect, it, vi } from 'vitest'
import { homepages } from '../../../../local-server/tables/homepage'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, notices, press, says } from '../../../../tests/page'
import { useHomepageStore } from '../store'
import HomepagePublishActions from './HomepagePublishActions.vue'

const server = useLocalServer()
const stored = () => server.world.rows(homepages, 'A1').rows[0]!
const LOADING = '미리보기를 불러오고 있습니다.'
const FAILED = '미리보기를 불러오지 못했습니다.'
const frame = () => document.querySelector('iframe')

async function open(props: object = {}) {
  await server.signIn()
  await useHomepageStore().load('A1')
  await mountApp(HomepagePublishActions, { ...props }, '/center/A1/extensions/homepage')
}

function tellReady(changes: object = {}) {
  const { origin } = new URL(frame()!.src)
  const data = { type: 'orvena-homepage-preview-ready' }
  const source = frame()!.contentWindow
  window.dispatchEvent(Object.assign(new Event('message'), { data, origin, source, ...changes }))
}

it('accepts the ready message only from the preview itself, even if it comes late', async () => {
  await open()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    await press('미리보기')
    await says(LOADING)
    tellReady({ origin: 'https://elsewhere.example' })
    tellReady({ source: window })
    await vi.advanceTimersByTimeAsync(15_000)
    await says(FAILED)
    tellReady()
    await vi.waitFor(() => expect(document.body.textContent).not.toContain(FAILED))
  } finally {
    vi.useRealTimers()
  }
})

it('shows nothing but web pages in the preview', async () => {
  await open()
  server.world.faults.push({
    route: 'POST /homepage/site/preview/',
    status: 200,
    body: { url: 'javascript:alert(1)' },
  })
  await press('미리보기')
  await says(FAILED)
  expect(frame()).toBeNull()
})

it('hides the homepage and restores the previous version, each after a question', async () => {
  await open({ showPreview: false })
  expect(buttons('미리보기')).toEqual([])
  await press('직전 공개본 복구')
  await says('18:20에 공개했던 내용과 사진으로 홈페이지를 되돌립니다. 작성 중인 초안은 유지됩니다.')
  await press('복구하기')
  await vi.waitFor(() => expect(stored().published!.content.tagline).toBe('망원동 태권도'))
  await settled()
  await press('비공개 전환')
  await press('비공개 전환')
  await vi.waitFor(() => expect(notices()).toContain('홈페이지를 비공개로 전환했습니다.'))
  expect(stored().status).toBe('private')
})

it('publishes nothing while the page has unsaved texts', async () => {
  await open({ unsaved: true })
  expect(
    ['미리보기', '홈페이지에 반영', '직전 공개본 복구', '비공개 전환'].map((name) => button(name).disabled),
  ).toEqual([true, true, true, false])
})
