import { toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'
import { isGone, NOT_DELETED } from '@/core/errors'
import { isLeavingPage } from '@/core/navigation/leaving'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { useWrite } from './useWrite'

const DELETION = { title: '삭제 확인', confirmText: '삭제', type: 'error' } as const
const WARNING = '정말 삭제할까요? 삭제 후 되돌릴 수 없습니다.'

/**
 * Deletes an entry of a list: asks first, sends one request at a time, reports the result and loads the list again, even after a
 * failure, because the entry may be deleted anyway. For a record's own page, pass `leadsTo` instead of `reload`.
 */
export function useRemoval(options: {
  reload?: () => unknown
  /** For a record's own page: where to go after the removal, unless people have pressed another link meanwhile. */
  leadsTo?: RouteLocationRaw
  /** Says what is deleted along with the entry, such as a member's payments. */
  along?: MaybeRefOrGetter<string>
  success?: MaybeRefOrGetter<string>
  /** Message if the deletion fails. It should ask the user to check the list. */
  failure?: MaybeRefOrGetter<string>
  /** One flag for several writes of which only one may run at a time. */
  busy?: Ref<boolean>
  /** Returns what the list belongs to. If it changes meanwhile, nothing is deleted or reported. */
  owner?: () => unknown
  /** Shows a failure on the screen itself instead of in a toast. */
  tell?: (text: string) => unknown
}) {
  const {
    reload,
    leadsTo,
    along = '',
    success = '삭제 완료',
    failure = NOT_DELETED,
    owner = () => undefined,
  } = options
  const notify = useNotifications()
  const ask = useAsk()
  const router = leadsTo && useRouter()
  const { busy, run } = useWrite(failure, {
    busy: options.busy,
    uncertain: failure,
    owner,
    async tell(text) {
      if (options.tell) options.tell(text)
      else notify.error(text)
      await reload?.()
    },
  })
  return { busy, remove }

  /**
   * `subject` names the entry in the question; take a person's name from `useDistinctNames`. `along` says what is deleted with this
   * entry: `{ name: '노란띠', along: '이 태그를 단 12명에게서도 없어집니다.' }`. `done` runs before the list is loaded again. Returns whether the
   * entry was deleted.
   */
  async function remove(
    subject: string | { name?: string; along?: MaybeRefOrGetter<string> } | undefined,
    write: () => Promise<unknown>,
    done?: () => unknown,
  ) {
    const asked = owner()
    const one = typeof subject === 'object' ? subject : { name: subject }
    const message = () => [one.name, toValue(one.along ?? along), WARNING].filter(Boolean).join('\n')
    if (busy.value || !(await ask({ ...DELETION, message })) || owner() !== asked) return false
    return run(
      () => write().catch(explain),
      async () => {
        notify.success(toValue(success))
        await done?.()
        if (router && !isLeavingPage.value) await router.replace(leadsTo)
        await reload?.()
      },
    )
  }

  /** If a colleague has already deleted the entry, shows `failure` instead of the server's "not found". */
  function explain(cause: unknown): never {
    throw isGone(cause) ? new ClientError(toValue(failure)) : cause
  }
}
