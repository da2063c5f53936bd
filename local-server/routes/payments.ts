import { fail } from '../core/errors'
import type { Subsystem } from '../core/server'
import { payments } from '../tables/payments'

const routes: Subsystem = (on) => {
  on('GET /payment/details/by-member/{id}/', (call) =>
    call.rows(payments).rows.filter(({ member }) => String(member) === call.id),
  )
  on('DELETE /payment/details/{id}/', (call) => {
    const { initial_count, remaining_count } = call.rows(payments).get(call.id)
    if (initial_count !== remaining_count) fail(409, '이미 사용한 횟수가 있어 삭제할 수 없습니다.')
    call.rows(payments).remove(call.id)
  })
}
export default routes
