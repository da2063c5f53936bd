import { ref, shallowRef } from 'vue'
import { ClientError } from '@/utils/clientError'
import { writeStored } from '@/utils/storedText'
import { authSession, readTokenUserId } from '../session/authSession'

const KEY = 'orvena:center-member-view'
interface Selection {
  center: string
  account: string
}

const selection = shallowRef(readSelection())
const version = ref(0)

/** Lets an employee who is also linked as a member view one centre as a member, until the tab is closed. */
export const centerMemberView = {
  /** Incremented with every change; responses to requests of another version are dropped. */
  get version() {
    return version.value
  },
  isMember(center: string | number | null | undefined): boolean {
    const chosen = selection.value
    return (
      !!chosen?.account &&
      chosen.center === String(center ?? '') &&
      chosen.account === readTokenUserId(authSession.getAccess())
    )
  },
  select(center: string, account: string | number, member: boolean) {
    if (member && String(account) !== readTokenUserId(authSession.getAccess()))
      throw new ClientError('로그인 계정을 다시 확인해 주세요.')
    version.value++
    selection.value = member ? { center: String(center), account: String(account) } : undefined
    writeStored(KEY, selection.value ? JSON.stringify(selection.value) : null, () => sessionStorage)
  },
  clear() {
    this.select('', '', false)
  },
}

function readSelection(): Selection | undefined {
  try {
    const stored = JSON.parse(sessionStorage.getItem(KEY) ?? 'null')
    return stored?.center && stored.account
      ? { center: String(stored.center), account: String(stored.account) }
      : undefined
  } catch {
    return undefined
  }
}
