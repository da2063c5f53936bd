import { fail } from '../core/errors'
import type { Subsystem } from '../core/server'
import { enrollments } from '../tables/biometric'
import { ownAccount, signIn } from './accounts'

const routes: Subsystem = (on) => {
  on('POST /user/biometric/enroll/', async (call) => {
    ownAccount(call, call.body.password)
    const { id, token } = call.world.rows(enrollments).add({ user: call.user, token: call.world.uuid() })
    return {
      ...(await signIn(call, call.user, false)),
      biometric_token: token,
      biometric_id: id,
      biometric_user_id: call.user,
    }
  })
  on(
    'POST /user/biometric/login/',
    (call) => {
      const key = call.world.rows(enrollments).rows.find(({ token }) => token === call.body.token)
      return key ? signIn(call, key.user, false) : fail(401, {})
    },
    { open: true },
  )
  on('POST /user/biometric/revoke/', ({ world, body }) => world.rows(enrollments).remove(body.biometric_id))
}
export default routes
