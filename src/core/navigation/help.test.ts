/*
 * Checks that closing a help article leads back to the page beneath it without leaving extra
 * history entries, and that an unfinished inquiry is kept. The help tests use the browser's real
 * history, since the outcome depends on its entries; each starts its own router at a given
 * address.
 */
import { mount } from '@vue/test-utils'
import { defineComponent } from 'vue'
import { createRouter, createWebHistory } from 'vue-router'
import { expect, it, onTestFinished, vi } from 'vitest'
import { installOverlayHistory, mobileOverlayHistory } from '../overlay/overlayHistory'
import { closeHelpArticle, openHelpArticle } from './help'
import { provideSupportInquiry, type SupportInquiryRequest } from '../supportInquiry'

async function startAt(address: string) {
  const router = createRouter({
    history: createWebHistory(),
    routes: [{ path: '/:all(.*)*', component: { render: () => null } }],
  })
  // Otherwise the listeners of this history would still react to steps in later tests.
  onTestFinished(() => router.options.history.destroy())
  await router.push(address)
  return { router, address: () => router.currentRoute.value.fullPath }
}

it('closes an article by a step back, also after others were read', async () => {
  const { router, address } = await startAt('/members?page=3#row')
  const entries = history.length
  await openHelpArticle(router, 'attendance')
  await openHelpArticle(router, 'kiosk')
  // The second article replaces the first, so both together add one entry.
  expect([address(), history.length]).toEqual(['/members?page=3&help=kiosk#row', entries + 1])
  // Both calls share one closing; two steps back would leave the page.
  await Promise.all([closeHelpArticle(router), closeHelpArticle(router)])
  expect(address()).toBe('/members?page=3#row')
  // The article is still ahead in the history, which shows that closing stepped back and didn't
  // replace the address.
  router.forward()
  await vi.waitFor(() => expect(address()).toContain('help=kiosk'))
})

it('closes an article above a dialog that has its own history entry', async () => {
  const { router, address } = await startAt('/members')
  onTestFinished(installOverlayHistory(router))
  onTestFinished(mobileOverlayHistory.register())
  await openHelpArticle(router, 'kiosk')
  // The dialog's entry now lies above the article's, so a single step back would not close the
  // article.
  await vi.waitFor(() => expect(history.state).toHaveProperty('__orvenaMobileOverlay'))
  await closeHelpArticle(router)
  expect(address()).toBe('/members')
})

it('removes the article from an address that was entered with it', async () => {
  const { router, address } = await startAt('/members?help=attendance')
  const entries = history.length
  await closeHelpArticle(router)
  // There is no earlier page to return to, so the address is replaced and the history keeps its
  // length.
  expect([address(), history.length]).toEqual(['/members', entries])
})

it('keeps a half-written inquiry for the place where it was begun', () => {
  let inquiry!: ReturnType<typeof provideSupportInquiry>
  mount(defineComponent({ setup: () => ((inquiry = provideSupportInquiry()), () => null) }))
  const ask = (request?: SupportInquiryRequest) => {
    inquiry.open(request)
    inquiry.isOpen.value = false
    return inquiry.initialValues.value
  }
  const first = ask({ category: 'technical', subject: '가'.repeat(200), contextKey: 'help:1' })
  expect(first).toEqual({ category: 'technical', subject: '가'.repeat(120), message: '' })
  // The same context key returns the very same object, and the new subject is ignored.
  expect(ask({ subject: '다른 제목', contextKey: 'help:1' })).toBe(first)
  expect(ask({ category: 'none', contextKey: 'help:2' })).toEqual({ category: '', subject: '', message: '' })
})
