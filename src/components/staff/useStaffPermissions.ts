import { computed, reactive, ref, shallowRef } from 'vue'
import {
  changeStaffPermissions,
  readStaffPermissions,
  type StaffKey,
  type StaffPermissionChanges,
  type StaffPermissionGrant,
  type StaffPermissionResource,
} from '@/api/staff'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { sendEvent } from '@/core/events'
import { isEditable, isShown, needsWhole, savedForm, selectedAccount } from './permissionRules'

const LOAD_FAILED = '권한을 불러오지 못했습니다. 다시 시도해 주세요.'
const SAVE_FAILED = '권한을 저장하지 못했습니다. 입력한 내용은 유지했습니다.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 입력한 내용은 유지했습니다. 다시 저장해 주세요.'
const CONFLICT =
  '권한 또는 계정 연결 상태가 변경되었습니다. 입력한 내용은 유지했습니다. 최신 권한을 불러와 확인해 주세요.'

/** The permissions of one employee's account: as stored, and as edited. */
export function useStaffPermissions(center: string, staffId: StaffKey) {
  /** Key of the account to load, if the employee has several. If empty, the server chooses one. */
  const membership = ref<string | number>('')
  const grant = shallowRef<StaffPermissionGrant>()
  const resources = ref<StaffPermissionResource[]>([])
  const baseline = shallowRef(new Map<string, string>())
  const message = ref('')

  const reading = useLoad({
    key: staffId,
    read: async (id, signal) =>
      apply(await readStaffPermissions(center, id, membership.value, signal), signal),
    failure: LOAD_FAILED,
    showsServerReason: true,
  })
  const saving = useWrite(SAVE_FAILED, { uncertain: UNCLEAR })
  const saves = createSavesInOrder<StaffPermissionChanges, StaffPermissionGrant>({
    send: (changes) => changeStaffPermissions(center, staffId, changes),
    read: () => readStaffPermissions(center, staffId, membership.value),
    isHeld: (stored, sent) => {
      const held = textsOf(stored.resources)
      return sent.resources.every((one) => held.get(one.key) === JSON.stringify(one))
    },
    follow(stored) {
      grant.value = { ...grant.value!, revision: stored.revision }
      baseline.value = textsOf(stored.resources)
    },
  })
  const hasConflict = computed(() => saving.problem.value === 'conflict')
  const error = computed(() => (hasConflict.value ? CONFLICT : saving.error.value))

  const shown = computed(() => resources.value.filter(isShown))
  const changed = computed(() => {
    const edited = shown.value.filter((one) => JSON.stringify(savedForm(one)) !== baseline.value.get(one.key))
    // A change that was undone after a request without a response may have been saved: send everything.
    return edited.length || saving.problem.value !== 'uncertain' ? edited : shown.value
  })
  const hasUnsavedChanges = computed(() => !!grant.value && changed.value.length > 0)
  const editable = computed(() => !!grant.value && isEditable(grant.value))
  const account = computed(() => grant.value && selectedAccount(grant.value))
  const canSave = computed(
    () =>
      editable.value &&
      !saving.busy.value &&
      !hasConflict.value &&
      (hasUnsavedChanges.value || needsWhole(grant.value!)),
  )

  return reactive({
    membership,
    grant,
    account,
    resources: shown,
    loading: reading.loading,
    loadError: reading.error,
    saving: saving.busy,
    error,
    message,
    hasConflict,
    hasUnsavedChanges,
    editable,
    canSave,
    reload,
    choose,
    save,
  })

  /** Loads the same account again. Unsaved changes are lost, even if loading fails. */
  function reload() {
    message.value = ''
    resources.value = []
    return reading.reload()
  }

  function choose(id: string | number) {
    membership.value = id
    saving.reset()
    saves.forget()
    return reload()
  }

  function apply(answer: StaffPermissionGrant, signal?: AbortSignal) {
    if (signal?.aborted) return answer
    grant.value = { ...answer, mode: answer.mode ?? 'account' }
    membership.value = answer.membership_id ?? ''
    resources.value = structuredClone(answer.resources)
    baseline.value = textsOf(answer.resources)
    saving.reset()
    saves.forget()
    return answer
  }

  function changes(): StaffPermissionChanges {
    const { mode, membership_id, revision } = grant.value!
    const sent = needsWhole(grant.value!) ? shown.value : changed.value
    return { mode, membership_id, revision, resources: sent.map(savedForm) }
  }

  async function save() {
    if (!canSave.value) return
    message.value = ''
    await saving.run(
      () => saves.save(changes),
      (answer) => {
        apply(answer)
        message.value =
          answer.mode === 'prelink'
            ? '권한을 저장했습니다. 계정을 연동하면 적용됩니다.'
            : '권한을 저장했습니다.'
        sendEvent('staff-access-updated', { code: center })
      },
    )
  }
}

const textsOf = (resources: StaffPermissionResource[]) =>
  new Map(resources.map((one) => [one.key, JSON.stringify(savedForm(one))]))
