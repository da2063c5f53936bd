import { onBeforeUnmount, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { defineStore } from 'pinia'
import { loadMemberTitle, normalizeMemberTitle, saveMemberTitle } from '@/utils/memberTerminology'
import { apiClient } from '../apiClient'
import {
  applyColorSkin,
  colorCacheKey,
  DEFAULT_SKIN,
  normalizeColorSkin,
  readCenterColorSkin,
  rememberCenterColorSkin,
} from './colorSkins'
import { logFailure, statusOf } from '../errors'

export * from './colorSkins'

type AttendanceCardFormat = 'disabled' | 'qr' | 'barcode'

/** The part of a centre's settings that every screen needs. */
export interface CenterAppearance {
  member_title?: string | null
  color_skin?: string | null
  attendance_card_format?: string | null
}

export const useCenterSettingStore = defineStore('centerSetting', {
  state: () => ({
    memberTitle: '',
    centerCode: '',
    colorSkin: DEFAULT_SKIN,
    attendanceCardFormat: 'disabled' as AttendanceCardFormat,
    /** Incremented with every change, so that responses to earlier requests are dropped. */
    appearanceRevision: 0,
  }),
  actions: {
    /** Shows the centre's remembered title and colours until the server has responded. */
    activateCenter(code: string | null | undefined) {
      this.centerCode = String(code ?? '')
      this.memberTitle = loadMemberTitle(this.centerCode)
      this.colorSkin = readCenterColorSkin(this.centerCode)
      this.attendanceCardFormat = 'disabled'
      this.appearanceRevision++
      applyColorSkin(this.colorSkin)
    },
    setAppearance(code: string, appearance: CenterAppearance) {
      if (String(code ?? '') !== this.centerCode) return
      this.colorSkin = normalizeColorSkin(appearance.color_skin)
      this.attendanceCardFormat = cardFormat(appearance.attendance_card_format)
      this.setMemberTitle(appearance.member_title ?? '회원')
      this.appearanceRevision++
      rememberCenterColorSkin(this.centerCode, this.colorSkin)
      applyColorSkin(this.colorSkin)
    },
    setMemberTitle(title: unknown) {
      this.memberTitle = normalizeMemberTitle(title)
      saveMemberTitle(this.centerCode, this.memberTitle)
    },
  },
})

const cardFormat = (format: unknown): AttendanceCardFormat =>
  format === 'qr' || format === 'barcode' ? format : 'disabled'

const SHORTEST_PAUSE = 500
const RETRY_PAUSE = 3_000
const MOST_RETRIES = 2

/**
 * The component that controls the store: the last one to open a centre. Layout and kiosk overlap while one
 * replaces the other.
 */
let owner: symbol | undefined

/** Keeps a centre's title, colours and card format current for as long as the calling component is mounted. */
export function useCenterAppearance(centerCode: MaybeRefOrGetter<string | null | undefined>) {
  const store = useCenterSettingStore()
  const self = Symbol('centre appearance')
  let isMounted = true
  /** Incremented whenever the user leaves the window: responses to earlier requests may be outdated. */
  let lifecycle = 0
  let running: { center: string; revision: number; lifecycle: number; done: Promise<void> } | undefined
  let started: { at: number; lifecycle: number } | undefined
  let retries = 0
  let retry: ReturnType<typeof setTimeout> | undefined

  watch(() => String(toValue(centerCode) ?? ''), activate, { immediate: true })
  useEventListener(window, ['focus', 'online', 'app-resumed'], refreshIfVisible)
  useEventListener(window, 'blur', leaveWindow)
  useEventListener(window, 'storage', onStorage)
  useEventListener(document, 'visibilitychange', onVisibility)
  onBeforeUnmount(leave)
  return { refresh }

  function activate(code: string) {
    owner = self
    clearTimeout(retry)
    retries = 0
    started = undefined
    store.activateCenter(code)
    void refresh(true)
  }

  function leave() {
    isMounted = false
    clearTimeout(retry)
    if (owner !== self) return
    owner = undefined
    store.activateCenter('')
  }

  function refresh(force = false): Promise<void> | undefined {
    const center = String(toValue(centerCode) ?? '')
    const revision = store.appearanceRevision
    if (!isMounted || owner !== self || !center || store.centerCode !== center) return
    const isSame =
      running?.center === center && running.revision === revision && running.lifecycle === lifecycle
    if (isSame) return running!.done
    const isTooSoon = started?.lifecycle === lifecycle && Date.now() - started.at < SHORTEST_PAUSE
    if (!force && isTooSoon) return
    started = { at: Date.now(), lifecycle }
    clearTimeout(retry)
    const load = { center, revision, lifecycle, done: Promise.resolve() }
    running = load
    load.done = read(load)
    return load.done
  }

  async function read(load: NonNullable<typeof running>) {
    const isCurrent = () =>
      isMounted && owner === self && running === load && load.lifecycle === lifecycle && isSameCenter(load)
    try {
      const { data } = await apiClient.get<CenterAppearance>('/center/appearance/', {
        headers: { 'X-Center-Code': load.center },
      })
      if (!isCurrent()) return
      store.setAppearance(load.center, data)
      retries = 0
    } catch (error) {
      if (!isCurrent()) return
      logFailure('교육기관 화면 설정 불러오기 실패', error)
      if (isWorthRetrying(error) && retries < MOST_RETRIES) scheduleRetry(load)
    } finally {
      if (running === load) running = undefined
    }
  }

  function scheduleRetry(load: NonNullable<typeof running>) {
    retry = setTimeout(() => {
      if (isMounted && isSameCenter(load) && !document.hidden) void refresh(true)
    }, RETRY_PAUSE * ++retries)
  }

  function isSameCenter(load: { center: string; revision: number }) {
    return store.centerCode === load.center && store.appearanceRevision === load.revision
  }

  function refreshIfVisible() {
    if (!document.hidden) void refresh()
  }

  function leaveWindow() {
    lifecycle++
  }

  function onVisibility() {
    if (document.hidden) lifecycle++
    else void refresh()
  }

  /** Loads the appearance again when another window has saved new colours for this centre. */
  function onStorage(event: StorageEvent) {
    if (!store.centerCode || event.key !== colorCacheKey(store.centerCode)) return
    lifecycle++
    if (!document.hidden) void refresh(true)
  }
}

function isWorthRetrying(error: unknown) {
  const status = statusOf(error)
  return !status || status >= 500
}
