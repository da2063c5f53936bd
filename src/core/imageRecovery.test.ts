/*
 * Checks which addresses count as signed ones, and how the installed plugin renews photos that
 * fail to load. Before each test a new app installs the plugin, the clock stands at `NOW`, and
 * member requests are answered from `answers` in order, while other requests go to the local
 * server. A test first loads a list, which teaches the plugin its addresses, and then fires error
 * events at images. It compares the image's address, the errors its own listener heard and the
 * number of requests.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { settled, useLocalServer } from '../../tests/localServer'
import { apiClient } from './apiClient'
import { collectPresignedUrls, installImageRecovery, parsePresignedUrl } from './imageRecovery'

const DATE = '20260302T090000Z'
/**
 * With the defaults, an address is valid from 09:00:00 to 09:10:00, so at `NOW` it has five
 * minutes left. A renewal in these tests follows from the error event, not from the clock.
 */
const signed = (object: string, signature: string, { date = DATE, seconds = 600 } = {}) =>
  `https://files.example/${object}?X-Amz-Date=${date}&X-Amz-Expires=${seconds}&X-Amz-Signature=${signature}`
const NOW = new Date('2026-03-02T09:05:00Z')

it.each([
  [signed('a.png', 's'), { key: 'https://files.example/a.png', expiresAt: Date.UTC(2026, 2, 2, 9, 10) }],
  [signed('a.png', ''), undefined],
  [signed('a.png', 's').replace('https', 'http'), undefined],
  [signed('a.png', 's', { seconds: 0 }), undefined],
  [signed('a.png', 's', { date: '2026-03-02' }), undefined],
  [signed('a.png', 's').replace('files', 'user:secret@files'), undefined],
  [7, undefined],
])('reads %s', (text, expected) => {
  const address = parsePresignedUrl(text)
  if (expected) expect(address).toMatchObject(expected)
  else expect(address).toBeUndefined()
})

it('finds addresses anywhere in a response, also in a circular one', () => {
  const body: Record<string, unknown> = {
    results: [{ photo: { url: signed('a.png', 's') } }, signed('b.png', 's')],
  }
  // Without a record of visited objects, the search would never end here.
  body.self = body
  expect([...collectPresignedUrls(body).keys()].sort()).toEqual([
    'https://files.example/a.png',
    'https://files.example/b.png',
  ])
})

const server = useLocalServer()
let asked: number
let centers: (string | null)[]
/** Responses of the member list, one entry a request. */
let answers: string[][]
let app: ReturnType<typeof createApp>
beforeEach(async () => {
  // Only `Date` stands still; timers and promises go on by themselves.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
  server.world.now = NOW
  await server.signIn()
  asked = 0
  centers = []
  answers = []
  const { fetch } = apiClient.defaults.env as unknown as { fetch: typeof globalThis.fetch }
  Object.assign(apiClient.defaults.env!, {
    fetch: async (request: Request) => {
      if (!request.url.includes('/member/')) return fetch(request)
      centers.push(request.headers.get('X-Center-Code'))
      // Once the prepared answers are used up, a request gets an empty list.
      return Response.json(answers[asked++] ?? [])
    },
  })
  app = createApp({ render: () => null })
  app.use(installImageRecovery).mount(document.createElement('div'))
})
// Unmounting removes the plugin's interceptors from the shared `apiClient`; otherwise they would
// add up from test to test.
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

/**
 * The image must be in the document: the plugin listens there, and it leaves detached images
 * alone.
 */
const show = (src: string, heard = vi.fn()) => {
  const image = document.createElement('img')
  image.src = src
  image.addEventListener('error', heard)
  document.body.append(image)
  return { image, heard, fail: () => image.dispatchEvent(new Event('error')) }
}

it('sends one request for all expired photos of a list and shows the new ones', async () => {
  const photos = Array.from({ length: 30 }, (_, index) => `${index}.png`)
  answers = [photos.map((photo) => signed(photo, 'old')), photos.map((photo) => signed(photo, 'new'))]
  await apiClient.get('/member/', { params: { page: 1 } })
  const images = photos.map((photo) => show(signed(photo, 'old')))
  // All 30 fail before the repeated request is answered, so they share it: one request for the
  // list and one for the repeat.
  for (const { fail } of images) fail()
  await settled()
  expect(asked).toBe(2)
  expect(images.map(({ image }) => image.src)).toEqual(photos.map((photo) => signed(photo, 'new')))
  expect(images.some(({ heard }) => heard.mock.calls.length)).toBe(false)

  // The renewed address fails as well. This error reaches the image's listener, and no third
  // request follows.
  images[0]!.fail()
  await settled()
  expect([asked, images[0]!.heard.mock.calls.length]).toEqual([2, 1])
})

// 304 seconds after 09:00:00 is 09:05:04, only four seconds after `NOW` and thus within the
// five-second margin.
it.each([
  ['the record is gone', []],
  ['the fresh address is about to expire too', [signed('a.png', 'new', { seconds: 304 })]],
])('passes the error to the screen when %s, and sends no more requests for a while', async (_, second) => {
  answers = [[signed('a.png', 'old'), signed('b.png', 'old')], second]
  await apiClient.get('/member/')
  const [first, other] = [show(signed('a.png', 'old')), show(signed('b.png', 'old'))]
  first.fail()
  await settled()
  // The second photo came from the same request, which is paused after the first failure.
  other.fail()
  await settled()
  expect([first.heard.mock.calls.length, other.heard.mock.calls.length, asked]).toEqual([1, 1, 2])
})

it('renews a photo of its own centre, whichever another tab has chosen meanwhile', async () => {
  answers = [[signed('a.png', 'old')], [signed('a.png', 'new')]]
  await apiClient.get('/member/')
  const { fail, image } = show(signed('a.png', 'old'))
  localStorage.setItem('active_center', 'B2')
  fail()
  await settled()
  expect([image.src, centers]).toEqual([signed('a.png', 'new'), ['A1', 'A1']])
})

it('uses no addresses from another account', async () => {
  answers = [[signed('a.png', 'old')], [signed('a.png', 'new')]]
  await apiClient.get('/member/')
  const { fail, image, heard } = show(signed('a.png', 'old'))
  // The new sign-in drops all remembered addresses, so the error passes straight through.
  await server.signIn('staff')
  fail()
  await settled()
  expect([image.src, heard.mock.calls.length]).toEqual([signed('a.png', 'old'), 1])
})
