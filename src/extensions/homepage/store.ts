import { computed, ref, shallowRef } from 'vue'
import { defineStore } from 'pinia'
import { failureKind, isCancelled, isConflict } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { isSavedAs } from '@/utils/isSavedAs'
import { sameValue } from '@/utils/sameValue'
import { homepageApi as api, UnclearOutcome, type HomepageAction, type ImportKind } from './api'
import {
  HOMEPAGE_KINDS,
  type HomepageAsset,
  type HomepageCustomDomain,
  type HomepageDraft,
  type HomepageId,
  type HomepageItem,
  type HomepageKind,
  type HomepageSite,
  type HomepageStatus,
} from './records'

const USUAL_PHOTO_LIMIT = 20

interface Signs {
  /**
   * Whether the site, loaded after a request without a response, shows that the change was made; undefined if it can't show that.
   */
  isMade: (found: HomepageSite, before: HomepageSite | null) => boolean | undefined
  /**
   * Returns the draft that this change has written, so that it isn't mistaken for a colleague's. Undefined if it writes none.
   */
  draft?: (found: HomepageSite) => HomepageDraft
  /** Loads the site after a request without a response; `null` if the centre has none. */
  look?: (center: string) => Promise<HomepageSite | null>
}
interface Change extends Signs {
  /** Identifies the change, to detect when the same one is sent again. */
  what: unknown
  send: (center: string) => Promise<HomepageSite>
  /** The request has no revision, so the response may include a colleague's changes. */
  isUnversioned?: boolean
}
interface Sent extends Signs {
  what?: unknown
  center: string
  /** The site before the request. */
  before: HomepageSite | null
}

/** The homepage of one centre. Only one change runs at a time. */
export const useHomepageStore = defineStore('homepage', () => {
  const centerCode = ref('')
  const info = shallowRef<HomepageStatus | null>(null)
  const site = shallowRef<HomepageSite | null>(null)
  const loading = ref(false)
  const saving = ref(false)
  /** A colleague has changed the draft. It can't be saved until the latest version is loaded. */
  const conflict = ref(false)
  /** Number of the latest load; responses to earlier ones are ignored. */
  const requestId = ref(0)

  /** A change without a response whose result couldn't be checked, either. It is checked before the next change. */
  let doubtful: Sent | undefined

  const available = computed(() => info.value?.enabled === true)
  const photoUsage = computed(() => {
    const used = site.value?.assets.length ?? 0
    const limit = site.value?.photo_limit ?? USUAL_PHOTO_LIMIT
    return { used, limit, full: used >= limit }
  })

  return {
    centerCode,
    info,
    site,
    loading,
    saving,
    conflict,
    requestId,
    available,
    photoUsage,
    reset,
    loadStatus,
    load,
    create,
    save,
    action,
    saveItem,
    deleteItem,
    importItem,
    reorderItems,
    changeDomain,
    refreshSite,
    addAsset,
    deleteAsset,
    removeAsset,
    setPhotoLimit,
  }

  function reset() {
    centerCode.value = ''
    info.value = site.value = null
    conflict.value = false
    doubtful = undefined
    requestId.value++
  }

  /** Starts a load. Returns a function that tells whether it is still the latest one. */
  function begin(code: string) {
    if (code !== centerCode.value) {
      reset()
      centerCode.value = code
    }
    const mine = ++requestId.value
    loading.value = false
    return () => centerCode.value === code && requestId.value === mine
  }

  async function loadStatus(code: string) {
    const isCurrent = begin(code)
    const status = await api.status(code)
    if (isCurrent()) info.value = status
    return status
  }

  /** Returns `false` if a newer load or another centre has replaced this one. */
  async function load(code: string) {
    const isCurrent = begin(code)
    loading.value = true
    try {
      const status = await api.status(code)
      if (!isCurrent()) return false
      const found = status.enabled && status.has_site ? await api.site(code) : null
      if (!isCurrent()) return false
      info.value = status
      site.value = found
      conflict.value = false
      doubtful = undefined
      return true
    } finally {
      if (isCurrent()) loading.value = false
    }
  }

  async function mutate(change: Change) {
    if (saving.value) throw new ClientError('홈페이지를 저장하고 있습니다.')
    saving.value = true
    try {
      const earlier = doubtful
      const found = earlier && (await lookFor(earlier))
      return found && sameValue(earlier.what, change.what) ? found : await attempt(change)
    } finally {
      saving.value = false
    }
  }

  async function attempt({ send, isUnversioned, ...signs }: Change) {
    const center = centerCode.value
    const before = site.value
    try {
      const answer = await send(center)
      if (centerCode.value === center) take(answer, isUnversioned ? before : answer)
      return answer
    } catch (cause) {
      if (centerCode.value === center && isConflict(cause)) conflict.value = true
      return await settle(cause, { ...signs, center, before })
    }
  }

  /** Returns the site if the change was made although the request got no response; otherwise throws. */
  async function settle(cause: unknown, sent: Sent) {
    if (isCancelled(cause) || failureKind(cause) !== 'uncertain') throw cause
    const found = await lookFor(sent)
    if (found) return found
    throw found === null ? cause : new UnclearOutcome()
  }

  /**
   * Loads the site after a request without a response. Returns it if the change was made, `null` if not, and undefined if the
   * site can't show that.
   */
  async function lookFor(sent: Sent) {
    const { center, before, isMade, draft, look = api.site } = sent
    doubtful = sent
    const found = await look(center).catch(() => {
      throw new UnclearOutcome()
    })
    doubtful = undefined
    const made = found && isMade(found, before)
    if (found && centerCode.value === center) take(found, made && draft ? draft(found) : site.value)
    if (made) return found
    return made === undefined ? undefined : null
  }

  /**
   * Stores the site from a response. If its draft differs from `known`, the one that the user knows, a colleague has changed it:
   * the old revision is kept, so that the next save is refused instead of overwriting the changes.
   */
  function take(answer: HomepageSite, known: HomepageDraft | null) {
    const held = site.value
    if (held && known && !hasDraft(answer, known)) conflict.value = true
    site.value = held && conflict.value ? { ...answer, revision: held.revision } : answer
    if (info.value) info.value = { ...info.value, has_site: true, site_status: answer.status }
  }

  async function create(subdomain: string) {
    const center = centerCode.value
    const made = await mutate({
      what: ['create', subdomain],
      send: (code) => api.create(code, subdomain),
      isMade: (found) => found.subdomain === subdomain,
      look: async (code) => {
        const status = await api.status(code)
        if (centerCode.value === code) info.value = status
        return status.has_site ? api.site(code) : null
      },
    })
    if (centerCode.value === center && info.value) info.value = { ...info.value, enabled: true }
    return made
  }

  function save(content: HomepageDraft['content'], sections: HomepageDraft['sections']) {
    const draft = { content, sections }
    return mutate({
      what: draft,
      send: (center) => api.save(center, { ...draft, revision: site.value?.revision }),
      isMade: (found) => hasDraft(found, draft),
      draft: () => draft,
    })
  }

  function action(name: HomepageAction, fields: Record<string, unknown> = {}) {
    return mutate({
      what: [name, fields],
      send: (center) => api.action(center, name, { revision: site.value?.revision, ...fields }),
      isMade: SIGNS[name](fields),
      draft: name === 'reset' ? (found) => found : undefined,
    })
  }

  function saveItem(kind: HomepageKind, item: HomepageItem) {
    return mutate({
      what: [kind, item],
      send: (center) => api.saveItem(center, kind, item),
      // A new item has no id by which it could be found here; the form compares the lists instead.
      isMade: (found) =>
        item.id === undefined
          ? undefined
          : found[kind].some((one) => one.id === item.id && isSavedAs(one, item, { inOrder: true })),
      isUnversioned: true,
    })
  }

  function deleteItem(kind: HomepageKind, id: HomepageId) {
    return mutate({
      what: ['delete', kind, id],
      send: (center) => api.deleteItem(center, kind, id),
      isMade: (found) => !found[kind].some((one) => one.id === id),
      isUnversioned: true,
    })
  }

  function importItem(kind: ImportKind, sourceId: HomepageId) {
    const source = kind === 'programs' ? 'source_lesson' : 'source_staff'
    return mutate({
      what: ['import', kind, sourceId],
      send: (center) => api.importItem(center, kind, sourceId),
      isMade: (found, before) =>
        found[kind].some(
          (one) => one[source] === sourceId && !before?.[kind].some(({ id }) => id === one.id),
        ),
      isUnversioned: true,
    })
  }

  function reorderItems(kind: HomepageKind, ids: HomepageId[]) {
    return action('reorder', { kind, ids })
  }

  /** Changes the domain, then loads the site, which the requests for domains don't return. */
  async function changeDomain(
    send: (center: string) => Promise<unknown>,
    isMade: (domain?: HomepageCustomDomain | null) => boolean,
  ) {
    const sent = { center: centerCode.value, before: site.value }
    try {
      await send(sent.center)
    } catch (cause) {
      return void (await settle(cause, { ...sent, isMade: ({ domain }) => isMade(domain) }))
    }
    await refreshSite().catch(() => {
      throw new UnclearOutcome()
    })
  }

  async function refreshSite() {
    const center = centerCode.value
    const found = await api.site(center)
    if (centerCode.value === center) take(found, site.value)
  }

  function addAsset(asset: HomepageAsset) {
    const held = site.value
    if (held && !held.assets.some(({ id }) => id === asset.id))
      site.value = { ...held, assets: [...held.assets, asset] }
  }

  async function deleteAsset(id: HomepageId) {
    const sent = { center: centerCode.value, before: site.value }
    try {
      await api.deleteAsset(sent.center, id)
      if (centerCode.value === sent.center) removeAsset(id)
    } catch (cause) {
      await settle(cause, { ...sent, isMade: ({ assets }) => !assets.some((asset) => asset.id === id) })
    }
  }

  function removeAsset(id: HomepageId) {
    const held = site.value
    if (held) site.value = { ...held, assets: held.assets.filter((asset) => asset.id !== id) }
  }

  function setPhotoLimit(photo_limit: number) {
    if (site.value) site.value = { ...site.value, photo_limit }
  }
})

const hasDraft = (found: HomepageDraft, { content, sections }: HomepageDraft) =>
  isSavedAs(found, { content, sections }, { inOrder: true })
const itemIds = (site: HomepageSite) => HOMEPAGE_KINDS.flatMap((kind) => site[kind].map(({ id }) => id))

/** For each action, how the site shows that it was done. Used after a request without a response. */
const SIGNS: Record<HomepageAction, (fields: Record<string, unknown>) => Change['isMade']> = {
  address:
    ({ subdomain }) =>
    (found) =>
      found.subdomain === subdomain,
  publish: () => (found) => found.status === 'public' && !found.has_unpublished_changes,
  unpublish: () => (found) => found.status === 'private',
  // Restoring swaps the public version with the previous one, so the date changes.
  restore: () => (found, before) => found.previous_published_at !== before?.previous_published_at,
  // Only a reset removes all items at once. If there were none, the result can't be determined.
  reset: () => (found, before) => {
    if (found.status !== 'private') return false
    const ids = before ? itemIds(before) : []
    return ids.length ? !itemIds(found).some((id) => ids.includes(id)) : undefined
  },
  reorder:
    ({ kind, ids }) =>
    (found) =>
      sameValue(
        found[kind as HomepageKind].map(({ id }) => id),
        ids,
      ),
}
