import { computed, nextTick, onScopeDispose, reactive, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { signIn, signUp } from '@/api/accounts'
import { useWrite } from '@/composables/useWrite'
import { biometricLogin } from '@/core/session/biometricLogin'
import { enterTargetCenter } from '@/core/center/centerEntry'
import { failureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { resolvePostLoginTarget, waitingInvite } from '@/core/navigation/routeRules'
import { startSession } from '@/core/session/session'
import { digitsOnly } from '@/utils/digits'
import { formatPhoneNumber } from '@/utils/phone'
import { useSessionWatch } from './useSessionWatch'

const emptyForm = () => ({
  username: '',
  email: '',
  password: '',
  password_confirm: '',
  user_name: '',
  phone_number: '',
  agree_terms: false,
  agree_privacy: false,
  marketing_agree: false,
})
export type SignUpForm = ReturnType<typeof emptyForm>
export type SignUpErrors = Partial<Record<keyof SignUpForm, string>>

/** Creates an account and signs in. `showProblem` scrolls to the first wrong field. */
export function useSignUp(showProblem: () => void) {
  const route = useRoute()
  const router = useRouter()
  const notify = useNotifications()
  const watchSession = useSessionWatch()
  const form = reactive(emptyForm())
  const errors = ref<SignUpErrors>({})
  const generalError = ref('')
  const write = useWrite('회원가입을 완료하지 못했습니다. 잠시 후 다시 시도해 주세요.', {
    uncertain: '회원가입이 완료되었는지 확인하지 못했습니다. 로그인해 보거나 다시 시도해 주세요.',
  })
  /** The account has been created: nothing on this page can be sent again. */
  const done = ref(false)
  const submitting = computed(() => write.busy.value || done.value)
  /** The account of a request without a response: it may exist and have used the invitation. */
  let unclear: ReturnType<typeof newAccount> | undefined
  const invite = () => waitingInvite(route.query)
  onScopeDispose(forgetPasswords)

  return { form, errors, generalError, submitting, done, invite, submit, edited }

  function edited(field: keyof SignUpForm) {
    delete errors.value[field]
    if (field === 'password') delete errors.value.password_confirm
    generalError.value = ''
  }

  async function submit() {
    if (submitting.value) return
    errors.value = {}
    generalError.value = ''
    if (findProblem()) return tellProblem()
    const isCurrent = watchSession()
    const isCreated = await write.run(() => create(newAccount()))
    if (!isCurrent()) return
    if (!isCreated) return tellRefusal()
    done.value = true
    await enter(isCurrent)
  }

  /** Finds errors that need no request. */
  function findProblem() {
    if (form.password !== form.password_confirm)
      return (errors.value.password_confirm = '비밀번호와 비밀번호 확인이 일치하지 않습니다.')
    if (!form.agree_terms || !form.agree_privacy) {
      generalError.value = '이용약관 및 개인정보 처리방침에 동의해 주세요.'
      return (errors.value[form.agree_terms ? 'agree_privacy' : 'agree_terms'] = generalError.value)
    }
    form.phone_number = formatPhoneNumber(form.phone_number)
    if (!digitsOnly(form.phone_number))
      return (errors.value.phone_number = '전화번호를 올바르게 입력해 주세요.')
  }

  async function tellProblem() {
    await nextTick()
    showProblem()
  }

  function newAccount() {
    const { username, email, password, marketing_agree } = form
    return {
      username,
      email,
      password,
      // Trim only now: while it is typed, a name may contain a space.
      user_name: form.user_name.trim(),
      phone_number: digitsOnly(form.phone_number),
      marketing_agree,
    }
  }

  /** Uses the account that an earlier request without a response has created, instead of creating a second one. */
  async function create(account: ReturnType<typeof newAccount>) {
    if (unclear && (await exists(unclear))) {
      const { username, password } = unclear
      if (JSON.stringify(unclear) !== JSON.stringify(account))
        notify.info(`먼저 입력한 내용으로 가입되었습니다. 아이디는 ${username}입니다.`)
      return void Object.assign(form, { username, password })
    }
    try {
      await signUp(account, invite())
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') unclear = account
      throw cause
    }
  }

  /** Signs in to the new account. If that fails, the sign-in page leads to the same place. */
  async function enter(isCurrent: () => boolean) {
    const target = resolvePostLoginTarget(route.query)
    try {
      const tokens = await signIn(form.username, form.password, false)
      if (!isCurrent()) return
      startSession(tokens)
    } catch {
      if (!isCurrent()) return
      notify.info('가입이 완료되었습니다. 로그인해 주세요.')
      return router.replace({ path: '/login', query: { next: target } })
    }
    const isStillCurrent = watchSession()
    await biometricLogin.disable().catch(() => {})
    forgetPasswords()
    await enterTargetCenter(target)
    if (!isStillCurrent()) return
    notify.success('회원가입이 완료되었습니다.')
    await router.replace(target)
  }

  /** Shows each error at its field, and all others above the button. */
  function tellRefusal() {
    const { marketing_agree, ...fields } = emptyForm()
    const named = Object.entries(write.fields.value)
    const ownFields = named.filter(([field]) => Object.hasOwn(fields, field))
    errors.value = Object.fromEntries(ownFields)
    const others = named.filter(([field]) => !Object.hasOwn(fields, field)).map(([, text]) => text)
    generalError.value = ownFields.length
      ? others.join('\n') || '표시된 항목을 확인해 주세요.'
      : write.error.value
    return tellProblem()
  }

  function forgetPasswords() {
    unclear = undefined
    form.password = form.password_confirm = ''
  }
}

const exists = ({ username, password }: { username: string; password: string }) =>
  signIn(username, password, false).then(
    () => true,
    (cause) => {
      if (failureKind(cause) === 'uncertain') throw cause
      return false
    },
  )
