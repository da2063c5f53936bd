import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { acceptInvite, previewInvite, type InviteAcceptance, type InvitePreview } from '@/api/invites'
import { useWrite } from '@/composables/useWrite'
import { failureKind } from '@/core/errors'
import { extractInviteSlug } from '@/core/navigation/navigation'
import { useNotifications } from '@/core/overlay/notifications'
import { EMPLOYEE_ROLES } from '@/core/session/roles'
import { invalidateStaffAccess } from '@/core/center/staffAccess'
import { signOut } from '@/core/session/session'
import { readRefusal } from '@/core/refusal'
import { createLatestReads } from '@/utils/latestReads'
import type { CenterSelection } from './useCenterSelection'

const UNCHECKED = '초대 정보와 로그인 계정을 확인하지 못했습니다. 다시 시도해 주세요.'
const NOT_CONNECTED = '기관에 연결하지 못했습니다. 잠시 후 다시 시도해 주세요.'
const UNCERTAIN = '연결 여부를 확인하지 못했습니다. 교육기관 선택에서 연결된 기관을 확인해 주세요.'
const NOTHING: InvitePreview = { center_label: '', member_label: '', role_label: '' }

/**
 * Connects the account to a centre by an invite from the address or a typed code. The user first confirms
 * what will be connected to which account.
 */
export function useInviteConnection(selection: CenterSelection) {
  const { account, isCurrent } = selection
  const route = useRoute()
  const router = useRouter()
  const notify = useNotifications()

  const slug = ref('')
  const info = shallowRef(NOTHING)
  const accepted = shallowRef<{ slug: string; center: InviteAcceptance }>()
  const canRetry = ref(false)
  const isChecking = ref(false)
  const isSwitching = ref(false)
  const code = ref('')
  const isCodeOpen = ref(false)
  const isConfirmOpen = ref(false)

  const {
    busy: isConnecting,
    error,
    run,
  } = useWrite(NOT_CONNECTED, {
    owner: () => isCurrent() && slug.value,
    uncertain: UNCERTAIN,
    tell: showFailure,
  })
  const isAddressed = computed(() => 'invite' in route.query || 'slug' in route.query)
  const isConnected = computed(() => !!slug.value && accepted.value?.slug === slug.value)
  const isBusy = computed(() => isConnecting.value || isSwitching.value)

  const reads = createLatestReads()
  let confirmsNext = false
  let confirmationGone = () => {}
  let isLeft = false
  onScopeDispose(() => {
    isLeft = true
    reads.dispose()
    confirmationGone()
  })
  // Runs synchronously: a new address closes the dialog and loads its own invite in the same tick.
  watch(
    isCodeOpen,
    (open) => {
      if (open) return
      reads.start('preview')
      isChecking.value = false
    },
    { flush: 'sync' },
  )
  watch([() => route.query.invite, () => route.query.slug], inviteChanged)

  return {
    slug,
    info,
    error,
    canRetry,
    isChecking,
    isConnecting,
    isSwitching,
    code,
    isCodeOpen,
    isConfirmOpen,
    isAddressed,
    isConnected,
    isBusy,
    checkAddress,
    openCodeDialog,
    submitCode,
    cancelCode,
    codeDialogGone,
    confirmationDialogGone: () => confirmationGone(),
    connect,
    switchAccount,
  }

  async function checkAddress() {
    const signal = reads.start('preview')
    forgetInvite()
    const { invite, slug: other } = route.query
    const asked = extractInviteSlug(invite === undefined ? other : invite)
    if (!asked) {
      error.value = '초대 링크 또는 코드를 확인해 주세요.'
      return
    }
    isChecking.value = true
    try {
      const preview = await loadPreview(asked)
      if (!signal.aborted && isCurrent()) [slug.value, info.value] = [asked, preview]
    } catch (cause) {
      const { text } = await readRefusal(cause, UNCHECKED)
      if (signal.aborted || !isCurrent()) return
      error.value = text
      canRetry.value = failureKind(cause) === 'uncertain'
    } finally {
      if (!signal.aborted) isChecking.value = false
    }
  }

  function openCodeDialog() {
    if (isBusy.value) return
    confirmsNext = false
    code.value = ''
    isCodeOpen.value = true
  }

  async function submitCode() {
    const asked = extractInviteSlug(code.value)
    if (!asked) return notify.error('초대코드를 확인해 주세요.')
    if (isChecking.value) return
    const signal = reads.start('preview')
    isChecking.value = true
    try {
      const preview = await loadPreview(asked)
      if (signal.aborted || !isCodeOpen.value || !isCurrent()) return
      forgetInvite()
      slug.value = asked
      info.value = preview
      confirmsNext = true
      isCodeOpen.value = false
    } catch (cause) {
      const { text } = await readRefusal(cause, '초대 링크를 확인하지 못했습니다. 다시 시도해 주세요.')
      if (!signal.aborted && isCurrent()) notify.error(text)
    } finally {
      if (!signal.aborted) isChecking.value = false
    }
  }

  function cancelCode() {
    confirmsNext = false
    isCodeOpen.value = false
  }

  /** Opens the confirmation after the code dialog has closed, so that both are never open together. */
  function codeDialogGone() {
    if (confirmsNext && isCurrent()) isConfirmOpen.value = true
    confirmsNext = false
  }

  async function connect() {
    const { value: wanted } = slug
    if (isBusy.value || !isCurrent() || !account.value?.id || !wanted) return
    canRetry.value = false
    await run(
      // An accepted invite isn't sent again; only opening the centre is retried.
      async () => (isConnected.value ? accepted.value!.center : acceptInvite(wanted)),
      async (center) => {
        accepted.value = { slug: wanted, center }
        invalidateStaffAccess(center.center_code)
        isCodeOpen.value = false
        await closeConfirmation()
        if (!isCurrent() || slug.value !== wanted) return
        try {
          await enter(center)
          // Name the child in the notice: the home page that opens still shows the family's first child.
          const { role, member_label: name } = info.value
          const whose = role === 'member' && name ? `${name} 님이 ` : ''
          notify.success(`${whose}${center.center_name || '교육기관'}에 연결되었습니다.`)
        } catch {
          showFailure('기관에 연결되었습니다. 다시 시도하면 기관으로 이동합니다.')
        }
      },
    )
  }

  function showFailure(text: string) {
    error.value = text
    if (isAddressed.value) return
    isConfirmOpen.value = true
    // The account may have been connected in spite of the failure: load the list of centres, where the user will look for it.
    void selection.loadCenters()
  }

  async function enter(center: InviteAcceptance) {
    // An employee invited as a guardian starts in the child's view.
    const memberView = info.value.role === 'member' && EMPLOYEE_ROLES.includes(center.role)
    const failure = await selection.openCenter(center, { replace: true, continueTool: false, memberView })
    if (failure) throw failure
  }

  /** Opens the sign-in page for another account, with the invite in its address. */
  async function switchAccount() {
    const { value: invite } = slug
    if (isBusy.value || !invite) return
    isSwitching.value = true
    reads.cancelAll()
    try {
      await closeConfirmation()
      if (isLeft) return
      await signOut(router, { name: 'Login', query: { invite } }, { isByOthers: true })
    } finally {
      isSwitching.value = false
    }
  }

  function inviteChanged() {
    // The address also changes when the page is left.
    if (!route.matched.some(({ name }) => name === 'SelectCenter')) return
    reads.cancelAll()
    confirmsNext = isCodeOpen.value = isConfirmOpen.value = false
    if (isAddressed.value) return void checkAddress()
    forgetInvite()
    void selection.loadAccount()
    void selection.loadCenters()
  }

  function forgetInvite() {
    slug.value = error.value = ''
    canRetry.value = isChecking.value = false
    accepted.value = undefined
  }

  async function loadPreview(asked: string) {
    const [preview, owner] = await Promise.all([previewInvite(asked), selection.loadAccount()])
    if (!owner) throw new Error('No account')
    return preview
  }

  /** Resolves after the dialog has closed. */
  function closeConfirmation() {
    if (!isConfirmOpen.value) return
    isConfirmOpen.value = false
    return new Promise<void>((resolve) => (confirmationGone = resolve))
  }
}
