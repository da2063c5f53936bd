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
 * Removes one entry of a list: the question, one removal at a time, the message, and the list read again, also after a
 * failure, since the entry may be gone all the same. A record's own page has no list, and `leadsTo` one.
 */
export function useRemoval(options: {
  reload?: () => unknown
  /** For a record's own page: where to go after the removal, unless people have pressed another link meanwhile. */
  leadsTo?: RouteLocationRaw
  /** What goes along with the entry, such as a member's payments. */
  along?: MaybeRefOrGetter<string>
  success?: MaybeRefOrGetter<string>
  /** Said when it failed; it should send people to the list. */
  failure?: MaybeRefOrGetter<string>
  /** One flag for several writes of which only one may run at a time. */
  busy?: Ref<boolean>
  /** Names what the list belongs to: when that has changed meanwhile, nothing is removed or told any more. */
  owner?: () => unknown
  /** For a failure that the screen shows itself, in place of a toast. */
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
   * `subject` says who or what goes: whose name stands there twice, with the number behind it (`useNamesakes`). What goes along with just
   * this one comes with it: `{ name: '노란띠', along: '이 태그를 단 12명에게서도 없어집니다.' }`. `done` comes before the list is read again. Answers
   * whether the entry was removed.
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

  /** A colleague has removed it already: the usual failure, which leads to the list, says more than the server's "not found". */
  function explain(cause: unknown): never {
    throw isGone(cause) ? new ClientError(toValue(failure)) : cause
  }
}
