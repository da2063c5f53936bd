/*
 * Tests the homepage store and its API client against a local server whose requests can be held
 * back or made to fail. `store` is the user's side and `stored()` the server's, and the tests of
 * changes compare the two after a colleague's edit, a lost response or a failed check. They guard
 * that no colleague's text is overwritten, no finished change is sent twice and no unknown result
 * is reported as a failure.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { homepages } from '../../../local-server/tables/homepage'
import { useLocalServer } from '../../../tests/localServer'
import { UNCERTAIN_SAVE } from '@/core/errors'
import { picture, usePictureDrawing } from '../../../tests/pictures'
import { describeHomepageError, homepageApi, UnclearOutcome } from './api'
import { createItem } from './collections'
import { HOMEPAGE_KINDS } from './records'
import { useHomepageStore } from './store'

const server = useLocalServer()
/**
 * Returns the row that the server itself works with, so a write to it takes effect at once and a
 * snapshot of it needs a clone.
 */
const stored = (center = 'A1') => server.world.rows(homepages, center).rows[0]!
/**
 * A fault is used up by one request: after a lost save, the next save to the same route has to
 * pass.
 */
const fault = (route: string, more: object) => server.world.faults.push({ route, ...more })
let store: ReturnType<typeof useHomepageStore>
beforeEach(async () => {
  await server.signIn()
  store = useHomepageStore()
})

const draft = (changes: object = {}) => ({ ...store.site!.content, ...changes })
const save = (changes: object) => store.save(draft(changes), store.site!.sections)
/** Changes the homepage as a colleague would. */
const elsewhere = (tagline: string) => {
  stored().content.tagline = tagline
  stored().revision++
}

describe('loading', () => {
  it('doesn’t load the homepage of a centre that has turned it off', async () => {
    expect(await store.load('B2')).toBe(true)
    expect(store).toMatchObject({ available: false, site: null, loading: false })
    expect(store.photoUsage).toEqual({ used: 0, limit: 20, full: false })
  })

  it('keeps only the latest load', async () => {
    // The older load is stopped at its second request, after the status. B2 is turned off and asks
    // for no site, so it gets past the hold and finishes first.
    const first = server.hold('GET /homepage/site/')
    const older = store.load('A1')
    await first.asked
    expect(await store.load('B2')).toBe(true)
    first.release()
    expect(await older).toBe(false)
    expect(store).toMatchObject({ centerCode: 'B2', site: null, loading: false })
  })
})

describe('changing', () => {
  beforeEach(() => store.load('A1'))

  it('refuses a second change while one is running', async () => {
    const held = server.hold('PATCH /homepage/site/')
    const first = save({ tagline: '첫 번째' })
    await expect(save({ tagline: '두 번째' })).rejects.toThrow('홈페이지를 저장하고 있습니다.')
    held.release()
    expect((await first).content.tagline).toBe('첫 번째')
  })

  it('marks a conflict until the latest homepage is loaded', async () => {
    elsewhere('동료의 문구')
    await expect(save({ tagline: '내 문구' })).rejects.toMatchObject({ response: { status: 409 } })
    expect(store.conflict).toBe(true)
    await store.load('A1')
    expect(store.conflict).toBe(false)
    expect(store.site!.content.tagline).toBe('동료의 문구')
  })

  it('doesn’t overwrite a colleague’s texts after adding an item', async () => {
    elsewhere('동료의 문구')
    // The request has no revision, so it succeeds, and its answer brings the colleague's text. The
    // store marks the conflict but keeps the old revision.
    await store.saveItem('faqs', { ...createItem('faqs', 2), question: '주차되나요?', answer: '네' })
    expect(store.site!.faqs).toHaveLength(3)
    expect(store.conflict).toBe(true)
    // From here on the store already holds the colleague's text, so comparing drafts finds no
    // difference. Only the conflict flag still keeps the newer revision out, and the save must be
    // refused.
    await store.deleteItem('faqs', store.site!.faqs[0]!.id!)
    await store.refreshSite()
    await expect(save({ tagline: '내 문구' })).rejects.toMatchObject({ response: { status: 409 } })
    expect(stored().content.tagline).toBe('동료의 문구')
  })

  it('continues with the latest revision when a colleague has changed only items', async () => {
    // The texts stay the same, so the store takes over the new revision from the answer to the
    // deletion, and the save isn't refused.
    stored().revision++
    await store.deleteItem('faqs', store.site!.faqs[0]!.id!)
    await save({ tagline: '내 문구' })
    expect([store.conflict, stored().content.tagline]).toEqual([false, '내 문구'])
  })

  // The changes are functions because this table is built before any test has loaded `store.site`.
  const CHANGES: [string, () => Promise<unknown>][] = [
    ['PATCH /homepage/site/', () => save({ tagline: '새 문구' })],
    ['POST /homepage/site/publish/', () => store.action('publish')],
    ['POST /homepage/site/unpublish/', () => store.action('unpublish')],
    ['POST /homepage/site/restore/', () => store.action('restore')],
    ['POST /homepage/site/address/', () => store.action('address', { subdomain: 'hanbit-2' })],
    ['POST /homepage/site/reset/', () => store.action('reset', { confirmation: 'hanbit' })],
    [
      'POST /homepage/site/reorder/',
      () => store.reorderItems('faqs', store.site!.faqs.map(({ id }) => id!).reverse()),
    ],
    ['DELETE /homepage/items/{kind}/{id}/', () => store.deleteItem('faqs', store.site!.faqs[0]!.id!)],
    [
      'PATCH /homepage/items/{kind}/{id}/',
      () => store.saveItem('faqs', { ...store.site!.faqs[0]!, question: '?' }),
    ],
    ['POST /homepage/import/{kind}/', () => store.importItem('staff', 2)],
  ]
  it.each(CHANGES)(
    '%s: checks the result after a request without a response, and the next change is accepted',
    async (route, change) => {
      // The request is carried out but its response is lost, so the store has to find the change
      // in the site that it loads next. The later save passes only with the revision from that
      // site.
      fault(route, { lost: true })
      await change()
      await save({ tagline: '그다음' })
      expect([store.conflict, stored().content.tagline]).toEqual([false, '그다음'])
    },
  )

  it.each(CHANGES)(
    '%s: isn’t repeated if it was done, even if the result couldn’t be checked at first',
    async (route, change) => {
      fault(route, { lost: true })
      // This fault hits the check that follows the lost response, so the store remembers the
      // change as doubtful.
      fault('GET /homepage/site/', { status: 502 })
      await expect(change()).rejects.toBeInstanceOf(UnclearOutcome)
      const done = structuredClone(stored())
      // The store still holds the old site, so the change comes out the same, even the reversed
      // ids. It checks the site first, finds the change made and returns without sending it again.
      await change()
      expect(stored()).toEqual(done)
      await save({ tagline: '그다음' })
      expect([store.conflict, stored().content.tagline]).toEqual([false, '그다음'])
    },
  )

  it.each([
    ['PATCH /homepage/site/', () => save({ tagline: '새 문구' })],
    ['POST /homepage/site/publish/', () => store.action('publish')],
    ['POST /homepage/site/restore/', () => store.action('restore')],
    ['POST /homepage/site/reset/', () => store.action('reset', { confirmation: 'hanbit' })],
    ['POST /homepage/import/{kind}/', () => store.importItem('staff', 2)],
  ])('%s: reports a failure if the change wasn’t made', async (route, change) => {
    // Here the server changes nothing. The check succeeds and shows that, so the original 502 is
    // thrown instead of an unclear outcome.
    fault(route, { status: 502 })
    await expect(change()).rejects.toMatchObject({ response: { status: 502 } })
    expect([store.conflict, store.saving, store.site!.revision]).toEqual([false, false, stored().revision])
  })

  it('recognises its own texts after the server has trimmed them', async () => {
    fault('PATCH /homepage/site/', { lost: true })
    const reading = server.hold('GET /homepage/site/')
    const saving = save({ tagline: ' 새  문구 ' })
    // The check has to be waiting before the row is altered; the tagline then differs from the one
    // sent only in its spaces.
    await reading.asked
    stored().content.tagline = '새 문구'
    reading.release()
    expect((await saving).content.tagline).toBe('새 문구')
    expect(store.conflict).toBe(false)
  })

  it.each([
    ['a change', () => save({ tagline: '새 문구' }), 'PATCH /homepage/site/'],
    ['the domain', () => store.changeDomain(homepageApi.checkDomain, () => true), 'PATCH /homepage/domain/'],
    ['a deletion', () => store.deleteAsset(5), 'DELETE /homepage/assets/{id}/'],
  ])('%s: doesn’t report a failure while the result is unknown', async (_what, change, route) => {
    fault(route, { status: 502 })
    fault('GET /homepage/site/', { status: 502 })
    const cause = await change().catch((problem: unknown) => problem)
    expect(describeHomepageError(cause)).toBe(UNCERTAIN_SAVE)
  })

  it('reports an unknown result when resetting an empty homepage gets no response', async () => {
    // A reset is recognised by the old items being gone. With no items before it there is nothing
    // to compare, so even a reset that was done stays unclear.
    for (const kind of HOMEPAGE_KINDS) stored().items[kind] = []
    await store.load('A1')
    fault('POST /homepage/site/reset/', { lost: true })
    const cause = await store.action('reset', { confirmation: 'hanbit' }).catch((problem: unknown) => problem)
    expect([stored().status, describeHomepageError(cause)]).toEqual(['private', UNCERTAIN_SAVE])
  })

  it('keeps the old revision if the check after a request without a response finds other texts', async () => {
    elsewhere('동료의 문구')
    fault('PATCH /homepage/site/', { status: 500 })
    await expect(save({ tagline: '내 문구' })).rejects.toBeTruthy()
    // The loaded site has a newer revision, but taking it over would let the second attempt
    // overwrite the colleague's text.
    expect(store.conflict).toBe(true)
    await expect(save({ tagline: '내 문구' })).rejects.toMatchObject({ response: { status: 409 } })
  })
})

it('creates a private homepage and turns the extension on, even if the request gets no response', async () => {
  await store.loadStatus('B2')
  fault('POST /homepage/site/', { lost: true })
  expect(await store.create('sorisaem')).toMatchObject({ status: 'private', subdomain: 'sorisaem' })
  expect(store.info).toMatchObject({ enabled: true, has_site: true, site_status: 'private' })
})

describe('uploading', () => {
  usePictureDrawing()
  it('sends the same file again with the same key', async () => {
    const file = picture('png', 9, 9)
    const phases: string[] = []
    fault('POST /homepage/assets/', { lost: true })
    const upload = () => homepageApi.upload('A1', file, '도장', { onPhase: (phase) => phases.push(phase) })
    await expect(upload()).rejects.toBeTruthy()
    expect(await upload()).toMatchObject({ id: 7, alt: '도장', photo_limit: 20 })
    // The lost upload has already stored the photo; a second copy would make 8.
    expect(stored().assets).toHaveLength(7)
    expect(phases).toEqual(['preparing', 'uploading', 'preparing', 'uploading'])
  })

  it('shows its own message when the browser can’t read a photo', async () => {
    vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(() => {
      throw new RangeError('Out of memory')
    })
    await expect(homepageApi.upload('A1', picture('png', 9, 9))).rejects.toThrow(
      '사진을 준비하지 못했습니다.',
    )
  })
})

// A 502 hides the server's detail. For a 400, texts in the data are joined with a space and the
// number in `max` is left out; a text of 501 characters, markup or an HTML response gives way to
// the general message.
it.each([
  [
    { status: 502, data: { detail: '안에서 난 일' } },
    '서버 오류로 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.',
  ],
  [{ status: 400, data: { detail: ['하나.', '둘.'] } }, '하나. 둘.'],
  [{ status: 400, data: { title: ['제목이 깁니다.'], max: 3 } }, '제목이 깁니다.'],
  [{ status: 400, data: '가'.repeat(501) }, '처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'],
  [{ status: 400, data: '<b>굵게</b>' }, '처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'],
  [
    { status: 400, headers: { 'content-type': 'text/html' }, data: '안내' },
    '처리하지 못했습니다. 잠시 후 다시 시도해 주세요.',
  ],
  [undefined, '처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'],
])('shows one message for %j', (response, text) => expect(describeHomepageError({ response })).toBe(text))
