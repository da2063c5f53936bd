// Shows notifications while the signed-in account wants them in this browser, and leads to the inbox. Pages and data are
// never kept here: what the network has is always newer.

// The worker is stopped between events, so the switch lives in storage. Off until the page says otherwise: a notice for
// the account that signed out must not reach whoever sits here next.
const STORE = 'orvena-push'
const SWITCH = '/push-enabled'

async function setEnabled(enabled) {
  const store = await caches.open(STORE)
  if (enabled) await store.put(SWITCH, new Response())
  else await store.delete(SWITCH)
}
const isEnabled = async () => !!(await (await caches.open(STORE)).match(SWITCH))

self.addEventListener('message', (event) => {
  if (event.data?.type !== 'ORVENA_PUSH_ENABLED') return
  event.waitUntil(setEnabled(event.data.enabled).then(() => event.ports[0]?.postMessage(true)))
})

// What it says is read in the inbox, after signing in.
async function notify() {
  if (!(await isEnabled())) return
  await self.registration.showNotification('오르베나', {
    body: '새 알림이 도착했습니다.',
    icon: '/icons/icon-192.png',
    tag: 'inbox',
  })
}
self.addEventListener('push', (event) => event.waitUntil(notify()))

// The kiosk with its lock page, and the audience's scoreboard, stand before people whom the notices of the account don't concern.
const KIOSK = /\/attendance\/(user|lock)\b/
const AUDIENCE = /\/match-scoreboard\b.*[?&]display=/

async function openInbox() {
  const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  // Frames, documents and printed pages belong to the client, too.
  const pages = windows.filter(({ frameType, url }) => frameType !== 'nested' && !/^blob:|\.html$/.test(url))
  if (!pages.length) return self.clients.openWindow('/notification/inbox')
  const page = !pages.some(({ url }) => KIOSK.test(url)) && pages.find(({ url }) => !AUDIENCE.test(url))
  if (!page) return undefined
  page.postMessage({ type: 'ORVENA_OPEN_INBOX' })
  return page.focus()
}
self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(openInbox())
})
