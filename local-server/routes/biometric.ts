import { fail } from '../core/errors'
import type { Subsystem } from '../core/server'
import { table } from '../core/store'
import { PASSWORD } from './accounts'

export const enrollments = table<{ id: number; user: number }>('biometric enrollments')

const routes: Subsystem = (on) => {
  on('POST /user/biometric/enroll/', async (call) => {
    if (call.body.password !== PASSWORD) fail(400, '현재 비밀번호가 일치하지 않습니다.')
    const { id } = call.world.rows(enrollments).add({ user: call.user })
    return {
      access: await call.token(call.user, 15 * 60, 'access'),
      refresh: await call.token(call.user, 30 * 86_400, 'refresh'),
      biometric_token: call.world.uuid(),
      biometric_id: id,
      biometric_user_id: call.user,
    }
  })
  on('POST /user/biometric/revoke/', ({ world, body }) => world.rows(enrollments).remove(body.biometric_id))
}
export default routes
