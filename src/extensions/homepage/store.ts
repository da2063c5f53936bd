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
  /** Whether a site that is read after a lost answer shows that the change was made; undefined where no site can tell. */
  isMade: (found: HomepageSite, before: HomepageSite | null) => boolean | undefined
  /** The draft that a site holds after this change, where it changes the draft. */
  draft?: (found: HomepageSite) => HomepageDraft
  /** Reads the site after a lost answer; null: there is none. */
  look?: (center: string) => Promise<HomepageSite | null>
}
interface Change extends Signs {
  /** The same for the same change once more. */
  what: unknown
  send: (center: string) => Promise<HomepageSite>
  /** Sent without a revision: its answer may bring what a colleague has saved meanwhile. */
  isUnversioned?: boolean
}
interface Sent extends Signs {
  what?: unknown
  center: string
  /** The site as it was held then. */
  before: HomepageSite | null
}

/** The homepage of one centre at a time, and every change of it, one after the other. */
export const useHomepageStore = defineStore('homepage', () => {
  const centerCode = ref('')
  const info = shallowRef<HomepageStatus | null>(null)
  const site = shallowRef<HomepageSite | null>(null)
  const loading = ref(false)
  const saving = ref(false)
  /** Somebody else has changed the draft: nothing more of it is saved until the latest one is loaded. */
  const conflict = ref(false)
  /** Counts the loads, so that only the newest one is taken. */
  const requestId = ref(0)

  /** Sent without an answer, and the site could not be read either: the next change has to know first what became of it. */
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

  /** Answers whether what was read from now on still counts. */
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

  /** False: a newer load, or another centre, came between. */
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

  /** Answers the site where a change was made although its answer was lost. */
  async function settle(cause: unknown, sent: Sent) {
    if (isCancelled(cause) || failureKind(cause) !== 'uncertain') throw cause
    const found = await lookFor(sent)
    if (found) return found
    throw found === null ? cause : new UnclearOutcome()
  }

  /**
   * The site where it shows that the change was made: a repetition would be refused because of this very change. Null where it
   * was not made, undefined where the site doesn't tell.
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
   * `known` is the draft that the user knows of. With another one the old revision stays, or the next save would undo in silence
   * what a colleague has written.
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
      // A new one is looked for among those that have come: only its form knows which those are.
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

  /** The calls on the domain don't answer how it stands: that is read afterwards. */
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

/** By what a site shows, after a lost answer, that an action was done. */
const SIGNS: Record<HomepageAction, (fields: Record<string, unknown>) => Change['isMade']> = {
  address:
    ({ subdomain }) =>
    (found) =>
      found.subdomain === subdomain,
  publish: () => (found) => found.status === 'public' && !found.has_unpublished_changes,
  unpublish: () => (found) => found.status === 'private',
  // The version that was public until now can be restored in its turn.
  restore: () => (found, before) => found.previous_published_at !== before?.previous_published_at,
  // Nothing else takes all items away at once; without any there is nothing to tell it by.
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
