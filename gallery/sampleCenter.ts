import type { Router } from 'vue-router'
import { signIn } from '@/api/accounts'
import { startSession } from '@/core/session/session'
import { fetchUserProfile } from '@/core/session/userProfile'
import { useUserStore } from '@/core/session/userStore'

let entered: Promise<void> | undefined
/** Signs in to the local server once, for all blocks that show its data. */
export const enterSampleCenter = (router: Router) => (entered ??= enter(router))

async function enter(router: Router) {
  startSession(await signIn('owner', 'orvena', false))
  const user = useUserStore()
  user.setUserInfo(await fetchUserProfile())
  user.setCenterAndRole('A1', 'admin')
  await router.push('/center/A1')
}
