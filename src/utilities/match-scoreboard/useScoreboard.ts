import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { useEventListener, useIntervalFn } from '@vueuse/core'
import { ClientError } from '@/utils/clientError'
import { createAlarm } from '../alarm'
import { createDisplayLink } from './displayWindow'
import {
  advanceMatchClock,
  applyMatchAction,
  createMatch,
  type MatchAction,
  type ScoreboardMatch,
} from './engine'
import {
  defaultPreferences,
  readPreferences,
  toPreferences,
  writePreferences,
  type ScoreboardForm,
} from './preferences'
import type { ScoreboardSettingsForm } from './settings'

const TICK = 100

/** The operator's match, with its rules, clock, sound and audience window. */
export function useScoreboard(centerCode: string) {
  const baseline = ref<ScoreboardForm>(readPreferences(centerCode))
  const form = ref<ScoreboardForm>({ ...baseline.value })
  const match = ref<ScoreboardMatch>()
  const message = ref('')
  const soundMessage = ref('')
  const isForgetful = ref(false)
  const sound = ref(baseline.value.sound)
  const keyboard = ref(baseline.value.keyboard)
  const isDirty = computed(
    () => !!match.value || JSON.stringify(form.value) !== JSON.stringify(baseline.value),
  )

  const alarm = createAlarm()
  let newestSound = 0
  const displayLink = createDisplayLink(() => match.value)
  watch([sound, keyboard], () => match.value && remember())

  useIntervalFn(tick, TICK)
  useEventListener(document, 'visibilitychange', tick)
  useEventListener(window, 'pageshow', tick)
  useEventListener(window, 'pagehide', displayLink.close)
  onBeforeUnmount(() => {
    newestSound++
    alarm.dispose()
    displayLink.dispose()
  })

  return {
    form,
    match,
    message,
    soundMessage,
    isForgetful,
    sound,
    keyboard,
    isDirty,
    prepareMatch,
    useDefaults,
    act,
    attempt,
    applySettings,
    hideControls,
    toggleSound,
    openDisplay,
    startAnew,
  }

  function prepareMatch() {
    try {
      match.value = createMatch(form.value)
    } catch (cause) {
      return refuse(cause)
    }
    message.value = ''
    followControls()
    remember()
    return true
  }

  function useDefaults() {
    const { blue, red } = form.value
    form.value = { ...defaultPreferences(), blue, red }
    sound.value = keyboard.value = true
    message.value = ''
  }

  /** Runs an action. Shows an error above the board if it isn't allowed. */
  function act(action: MatchAction, data?: unknown) {
    if (['start', 'next', 'extra'].includes(action) && sound.value) void prepareSound()
    try {
      attempt(action, data)
      message.value = ''
      return true
    } catch (cause) {
      return refuse(cause)
    }
  }

  /**
   * Runs an action, or throws if it isn't allowed. Updates the clock first, so that a round that has just ended sounds the
   * alarm.
   */
  function attempt(action: MatchAction, data?: unknown) {
    if (!match.value) return
    tick()
    applyMatchAction(match.value, action, data)
    displayLink.sendState()
  }

  function refuse(cause: unknown) {
    if (!(cause instanceof ClientError)) throw cause
    message.value = cause.message
    return false
  }

  /** Updates the clock. Sends the match only when a phase ends: the audience's window counts down on its own. */
  function tick() {
    if (!match.value || !advanceMatchClock(match.value)) return
    if (sound.value) ring()
    displayLink.sendState()
  }

  function ring() {
    try {
      alarm.play()
    } catch {
      soundMessage.value = '종료 소리를 사용할 수 없습니다. 기기 음량을 확인해 주세요.'
    }
  }

  async function prepareSound() {
    const mine = ++newestSound
    const current = match.value
    try {
      await alarm.prepare()
    } catch {
      if (mine === newestSound && sound.value && match.value === current)
        soundMessage.value = '종료 소리를 사용할 수 없습니다. 시간 측정은 계속됩니다.'
    }
  }

  function toggleSound() {
    sound.value = !sound.value
    soundMessage.value = ''
    if (sound.value) void prepareSound()
    else {
      newestSound++
      alarm.stop()
    }
  }

  function applySettings(wanted: ScoreboardSettingsForm) {
    attempt('settings', wanted)
    form.value = { ...form.value, ...wanted, ...rememberedRules() }
    followControls()
    remember()
  }

  /** Hides the controls, to show the operator's screen to an audience. */
  function hideControls() {
    if (!match.value) return
    match.value.config.showControls = form.value.showControls = false
    message.value = ''
    followControls()
    remember()
    displayLink.sendState()
  }

  /** Turns on scoring by keyboard if the buttons are hidden: there is no other way then. */
  function followControls() {
    if (!match.value!.config.showControls) keyboard.value = true
  }

  function rememberedRules() {
    return toPreferences(match.value!.config, { sound: sound.value, keyboard: keyboard.value })
  }

  function remember() {
    isForgetful.value = !writePreferences(centerCode, rememberedRules())
  }

  function openDisplay(addressOf: (token: string) => string) {
    try {
      message.value = displayLink.open(addressOf)
        ? ''
        : '전광판을 열지 못했습니다. 팝업 차단을 해제하거나 화면 보기에서 ‘현재 화면을 전광판으로’를 선택해 주세요.'
    } catch {
      message.value = '전광판을 열지 못했습니다. 화면 보기에서 ‘현재 화면을 전광판으로’를 선택해 주세요.'
    }
  }

  /** Returns to the settings form, with the last rules and without names. */
  function startAnew() {
    baseline.value = { ...defaultPreferences(), ...rememberedRules() }
    form.value = { ...baseline.value }
    displayLink.close()
    match.value = undefined
    message.value = ''
    newestSound++
    alarm.stop()
  }
}
