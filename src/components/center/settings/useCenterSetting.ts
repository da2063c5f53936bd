import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { changeCenterSetting, readCenterSetting, type CenterSettingRecord } from '@/api/centerSettings'
import type { SenderNumber } from '@/api/integrations'
import { useCenterSettingStore } from '@/core/center/centerAppearance'
import { renameActiveCenter } from '@/core/center/centerEntry'
import { isCancelled, logFailure } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { useNotifications } from '@/core/overlay/notifications'
import { useUserStore } from '@/core/session/userStore'
import { answerFields, fieldMessage } from '@/utils/answerFields'
import { failureDetail } from './settingFailure'
import { LIMITS, settingForm, settingRequest } from './settingForm'

const SAVE_FAILED = '저장하지 못했습니다. 입력한 내용을 확인하고 다시 시도해 주세요.'
export const SENDER_NUMBER_FIELD = 'sender-number'

export type CenterSetting = ReturnType<typeof useCenterSetting>

/** One centre's settings record on its page: the form of both tabs, and the one way to save it. */
export function useCenterSetting(center: string) {
  const store = useCenterSettingStore()
  const notify = useNotifications()
  const form = reactive(settingForm())
  /** The form as it was last loaded or saved. */
  const saved = ref(settingForm())
  const loading = ref(true)
  const loaded = ref(false)
  const loadFailed = ref(false)
  const saving = ref(false)
  const saveError = ref('')
  const isDriveLinked = ref(false)
  const isPopbillLinked = ref(false)
  const senderNumbers = ref<SenderNumber[]>([])
  const dirty = computed(() => loaded.value && JSON.stringify(form) !== JSON.stringify(saved.value))
  const locked = computed(() => !loaded.value || saving.value)
  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  for (const [field, limit] of Object.entries(LIMITS) as [keyof typeof LIMITS, number][])
    watch(
      () => form[field],
      (text) => (form[field] = text.slice(0, limit)),
    )

  return reactive({
    center,
    form,
    loading,
    loaded,
    loadFailed,
    saving,
    saveError,
    dirty,
    locked,
    isDriveLinked,
    isPopbillLinked,
    senderNumbers,
    isOpen: () => isOpen,
    concerns,
    load,
    submit,
    save,
    keep,
    readAgain,
  })

  /** Notes a failure and answers whether to tell it: not on a page that has gone, nor of a request ended on purpose. */
  function concerns(area: string, error: unknown) {
    if (isCancelled(error)) return false
    logFailure(area, error)
    return isOpen
  }

  /** Answers whether the record is on screen. */
  async function load() {
    loading.value = true
    loadFailed.value = false
    try {
      const record = await readCenterSetting(center)
      if (!isOpen) return false
      saved.value = settingForm(record)
      Object.assign(form, saved.value)
      isDriveLinked.value = !!record.is_drive_linked
      isPopbillLinked.value = !!record.is_popbill_linked
      store.setAppearance(center, record)
      return (loaded.value = true)
    } catch (error) {
      loadFailed.value = concerns('center settings', error)
      return false
    } finally {
      loading.value = false
    }
  }

  async function submit() {
    saveError.value = ''
    try {
      if (await save()) notify.success('저장 완료')
    } catch (error) {
      const [skinMessage] = [answerFields(error).color_skin].map(fieldMessage)
      saveError.value = skinMessage || failureDetail(error, SAVE_FAILED)
    }
  }

  /** Saves without a word: true when saved, nothing when it did not run; a failure goes to the caller. */
  async function save(): Promise<true | undefined> {
    if (saving.value || !loaded.value || lacksSenderNumber()) return
    saving.value = true
    try {
      const sent = { ...form }
      const request = settingRequest(sent, saved.value, await readCurrent())
      const answer = await changeCenterSetting(center, request)
      if (!isOpen) return
      saved.value = settingForm({ ...request, color_skin: answer.color_skin ?? request.color_skin })
      takeSaved(sent)
      store.setAppearance(center, saved.value)
      const { center_name } = saved.value
      if (center_name && useUserStore().activeCenter === center) renameActiveCenter(center_name)
      return true
    } finally {
      saving.value = false
    }
  }

  function lacksSenderNumber() {
    if (!isPopbillLinked.value || !senderNumbers.value.length || form.sender_number) return false
    notify.error('발신번호를 선택해 주세요.')
    document.getElementById(SENDER_NUMBER_FIELD)?.focus()
    return true
  }

  /** Without the record as it stands now, a save could overwrite somebody else's changes. */
  async function readCurrent() {
    try {
      return await readCenterSetting(center)
    } catch (error) {
      logFailure('center settings', error)
      throw new ClientError(SAVE_FAILED)
    }
  }

  /** Sender numbers may have arrived while the request was under way: what changed since then stays a change. */
  function takeSaved(sent: CenterSettingRecord) {
    for (const field of Object.keys(sent) as (keyof CenterSettingRecord)[])
      if (form[field] === sent[field]) form[field] = saved.value[field]
  }

  /** Fields that the server holds already; every other edit stays unsaved. */
  function keep(fields: Partial<CenterSettingRecord>) {
    Object.assign(form, fields)
    saved.value = { ...saved.value, ...fields }
  }

  /** After a request whose outcome nobody knows: shows how these fields and the connections really stand. */
  async function readAgain(...fields: (keyof CenterSettingRecord)[]) {
    const record = await readCenterSetting(center).catch(() => undefined)
    if (!record || !isOpen) return
    const current = settingForm(record)
    keep(Object.fromEntries(fields.map((field) => [field, current[field]])))
    isDriveLinked.value = !!record.is_drive_linked
    isPopbillLinked.value = !!record.is_popbill_linked
  }
}
