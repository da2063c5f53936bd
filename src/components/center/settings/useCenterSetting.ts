/*
 * Keeps an editable form of a centre's settings beside a copy of its last loaded or saved state,
 * and derives `dirty` from the difference. Loading fills both. Saving reads the record again,
 * merges the edits into it, sends the result and then updates the copy. Values that other requests
 * have changed on the server come in through `keep` or `readAgain`, so that they don't count as
 * unsaved edits.
 */
import { computed, reactive, ref, watch } from 'vue'
import { changeCenterSetting, readCenterSetting, type CenterSettingRecord } from '@/api/centerSettings'
import type { SenderNumber } from '@/api/integrations'
import { createRecordEdits } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useCenterSettingStore } from '@/core/center/centerAppearance'
import { enterCenter } from '@/core/center/centerEntry'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { useUserStore } from '@/core/session/userStore'
import { LIMITS, settingForm, settingRequest } from './settingForm'

const SAVE_FAILED = '저장하지 못했습니다. 입력한 내용을 확인하고 다시 시도해 주세요.'
/**
 * The id of the element that gets the focus when a save lacks the sender number.
 */
export const SENDER_NUMBER_FIELD = 'sender-number'

export type CenterSetting = ReturnType<typeof useCenterSetting>

/** The centre's settings record: the form of both tabs and its save. */
export function useCenterSetting(center: string) {
  const store = useCenterSettingStore()
  const notify = useNotifications()
  // Starts with the defaults, so every field exists before the record arrives.
  const form = reactive(settingForm())
  /** The form as it was last loaded or saved. */
  const saved = ref(settingForm())
  const edits = createRecordEdits<CenterSettingRecord>(SAVE_FAILED)
  const isDriveLinked = ref(false)
  const isPopbillLinked = ref(false)
  // Nothing in this function fills the list. While it is empty, a save doesn't ask for a sender
  // number.
  const senderNumbers = ref<SenderNumber[]>([])
  const record = useLoad({
    key: center,
    read: readCenterSetting,
    failure: '교육기관 설정을 불러오지 못했습니다.',
    area: 'center settings',
  })
  const write = useWrite(SAVE_FAILED, { uncertain: UNCERTAIN_BUT_REPEATABLE })
  const loaded = computed(() => !!record.data.value)
  // Comparing the JSON texts works because both objects get their keys in the same order from
  // `settingForm`.
  const dirty = computed(() => loaded.value && JSON.stringify(form) !== JSON.stringify(saved.value))
  // Before the first load the form holds only defaults, which a save must not send.
  const locked = computed(() => !loaded.value || write.busy.value)

  // `sync` fills the form as soon as the record changes, so no code sees `loaded` as true with the
  // defaults still in the form.
  watch(record.data, fill, { flush: 'sync' })
  for (const [field, limit] of Object.entries(LIMITS) as [keyof typeof LIMITS, number][])
    watch(
      () => form[field],
      (text) => (form[field] = text.slice(0, limit)),
    )

  // `reactive` unwraps the refs, so users of the result read and assign `isDriveLinked` without
  // `.value`.
  return reactive({
    center,
    form,
    loading: record.loading,
    loaded,
    loadError: record.error,
    saving: write.busy,
    saveError: write.error,
    dirty,
    locked,
    isDriveLinked,
    isPopbillLinked,
    senderNumbers,
    load: record.reload,
    submit,
    save,
    keep,
    readAgain,
  })

  // Replaces unsaved input too. Without a record, the form stays as it is.
  function fill(answer = record.data.value) {
    if (!answer) return
    edits.clear()
    saved.value = settingForm(answer)
    // Copies into the existing object, because the watchers and the returned object refer to it.
    Object.assign(form, saved.value)
    takeLinks(answer)
    store.setAppearance(center, answer)
  }

  function takeLinks(answer: Awaited<ReturnType<typeof readCenterSetting>>) {
    isDriveLinked.value = !!answer.is_drive_linked
    isPopbillLinked.value = !!answer.is_popbill_linked
  }

  async function submit() {
    if (await save()) notify.success('저장 완료')
  }

  /** Saves without a notice. Returns whether everything is stored. */
  async function save() {
    if (locked.value) return false
    write.reset()
    if (lacksSenderNumber()) return false
    // A snapshot, because the form can change while the request runs; `take` compares against it.
    const sent = { ...form }
    return write.run(async () => {
      // Merge with the current record, so that the save doesn't overwrite a colleague's changes.
      const current = readCenterSetting(center)
      // One read serves two purposes: its form is merged with the edits, and the raw record gives
      // `settingRequest` the phone number exactly as stored.
      const merged = await edits.mergeWhole(current.then(settingForm), sent, saved.value)
      const request = settingRequest(merged, await current)
      const { color_skin } = await changeCenterSetting(center, request)
      // Only the colour comes from the answer, if it has one; the other values are those just
      // sent.
      return settingForm({ ...request, color_skin: color_skin ?? request.color_skin })
    }, take)

    // If the name was sent as "A" and has since become "B", the form keeps "B" while `saved` gets
    // the stored name, so `dirty` stays true.
    function take(answer: CenterSettingRecord) {
      edits.clear()
      saved.value = answer
      // Fields edited during the request, such as sender numbers, stay unsaved changes.
      for (const field of Object.keys(sent) as (keyof CenterSettingRecord)[])
        if (form[field] === sent[field]) form[field] = answer[field]
      store.setAppearance(center, answer)
      const { activeCenter, activeRole: role } = useUserStore()
      // Passes on the new name only if this centre is still the active one when the save ends.
      if (activeCenter === center) enterCenter({ center_code: center, center_name: answer.center_name, role })
    }
  }

  // Returning true stops the save. The number is required only with Popbill linked and at least
  // one number to choose from.
  function lacksSenderNumber() {
    if (!isPopbillLinked.value || !senderNumbers.value.length || form.sender_number) return false
    notify.error('발신번호를 선택해 주세요.')
    document.getElementById(SENDER_NUMBER_FIELD)?.focus()
    return true
  }

  /** Marks fields as saved that the server already has. All other edits stay unsaved. */
  function keep(fields: Partial<CenterSettingRecord>) {
    // Both sides get the values, since changing only one would make `dirty` true.
    Object.assign(form, fields)
    saved.value = { ...saved.value, ...fields }
  }

  /** Loads the current values of these fields and connections after a request without a response. */
  async function readAgain(...fields: (keyof CenterSettingRecord)[]) {
    // If this read fails as well, the form and the connection flags keep their values.
    const answer = await readCenterSetting(center).catch(() => undefined)
    if (!answer) return
    const current = settingForm(answer)
    keep(Object.fromEntries(fields.map((field) => [field, current[field]])))
    takeLinks(answer)
  }
}
