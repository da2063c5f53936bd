import { computed, reactive, ref, watch } from 'vue'
import { readStaff } from '@/api/staff'
import { usePersonForm } from '@/components/shared/person-form/usePersonForm'
import { useLoad } from '@/composables/useLoad'
import { useNotifications } from '@/core/overlay/notifications'
import { blankStaff, staffValues } from './staffFormState'

export type StaffForm = ReturnType<typeof useStaffForm>

/** The input of one employee's form, and the data that must load before it can be saved. */
export function useStaffForm(center: string, id?: string) {
  const notifications = useNotifications()
  const form = reactive(blankStaff())
  /** The form's values before the user edited them. */
  const filled = ref(blankStaff())
  const person = usePersonForm(form, { center, kind: 'staff', isEdit: !!id })
  const { tags } = person
  const record = useLoad({
    key: id,
    read: (key, signal) => readStaff(center, key, signal),
    failure: '직원 정보를 불러오지 못했습니다.',
    showsServerReason: true,
  })

  const isMissing = computed(() => !!id && !record.data.value)
  const hasFailed = computed(() => !!record.error.value || !!tags.error.value)
  /** Whether the form has been filled with the loaded values. Later changes are the user's. */
  const ready = computed(() => person.hasAskedTags.value && !isMissing.value)
  /** Whether data that saving needs is missing or still loading. */
  const isIncomplete = computed(
    () => !ready.value || tags.loading.value || !!tags.error.value || person.isPhotoEdited.value,
  )

  watch(record.error, (text) => text && notifications.error(text))
  watch(
    record.data,
    (staff) => {
      if (!staff) return
      filled.value = staffValues(staff)
      Object.assign(form, staffValues(staff))
    },
    { flush: 'sync' },
  )
  watch(ready, (isReady) => isReady && id && person.dropDeletedTags(), { flush: 'sync' })

  return reactive({
    ...person,
    center,
    id,
    filled,
    record,
    hasFailed,
    isMissing,
    ready,
    isIncomplete,
    reload,
  })

  function reload() {
    if (record.error.value) void record.reload()
    if (tags.error.value) void tags.reload()
  }
}
