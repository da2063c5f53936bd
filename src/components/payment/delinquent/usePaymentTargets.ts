import type { Ref } from 'vue'
import { useRouter } from 'vue-router'
import { deletePaymentItem, readPaymentItem, type PaymentItem } from '@/api/payments'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import type { Table } from '@/composables/table/useTable'
import { useWrite } from '@/composables/useWrite'
import { NOT_DELETED } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { settleInPool } from '@/utils/pool'
import type { usePaymentDelete } from '../usePaymentDelete'
import type { PaymentTarget } from './targets'

const NOT_CHECKED = '삭제 가능한 납부 내역인지 확인하지 못했습니다.'
const isAnswered = <Answer>(outcome: PromiseSettledResult<Answer>) => outcome.status === 'fulfilled'

/** Corrects and deletes the last payments of a list. Only the server knows whether one still is the last: it is asked first. */
export function usePaymentTargets(
  list: Omit<Table<PaymentTarget>, 'rows'> & { rows: Ref<PaymentTarget[]> },
  {
    center,
    isAllowed,
    requestDelete,
  }: {
    center: string
    isAllowed: () => boolean
    requestDelete: ReturnType<typeof usePaymentDelete>['requestDelete']
  },
) {
  const router = useRouter()
  const notify = useNotifications()
  const { busy: isDeleting, run } = useWrite(NOT_DELETED, {
    uncertain: NOT_DELETED,
    tell: (text) => notify.error(text),
  })
  let notChecked = ''
  const checking = useWrite(() => notChecked, {
    uncertain: () => notChecked,
    tell: (text) => notify.error(text),
  })
  useFormLeaveGuard({ dirty: false, busy: isDeleting })
  const isBlocked = () => isDeleting.value || list.isBlocked.value
  const mayStart = () => isAllowed() && !isBlocked()

  return { isDeleting, isBlocked, correct, correctFirst, remove, removeSelected }

  async function correct(target: PaymentTarget) {
    const item = await check(target, '수정 가능한 납부 내역인지 확인하지 못했습니다.')
    if (!item) return
    if (item.can_edit_latest === false)
      return void notify.error(item.latest_block_reason || '최신 납부 내역만 수정할 수 있습니다.')
    await router.push({ name: 'PaymentDetailEdit', params: { code: center, detailId: target.detailId } })
  }

  /** One after the other: each correction has a page of its own. */
  async function correctFirst() {
    if (!list.selectedIds.value.length) return void notify.info('수정할 내역을 선택해 주세요.')
    const [target] = list.selectedRows.value
    if (!target) return void notify.error('수정할 내역을 찾지 못했습니다.')
    await correct(target)
  }

  async function remove(target: PaymentTarget) {
    const item = await check(target, NOT_CHECKED)
    if (!item) return
    if (item.can_delete_latest === false)
      return void notify.error(item.latest_block_reason || '최신 납부 내역만 삭제할 수 있습니다.')
    if (!(await requestDelete([target])) || !mayStart()) return
    await deleteThem(
      () => deletePaymentItem(center, target.detailId!),
      () => {
        leave([target])
        notify.success('삭제 완료')
      },
    )
  }

  async function removeSelected() {
    const targets = [...list.selectedRows.value]
    if (!mayStart() || !targets.length || !(await requestDelete(targets)) || !mayStart()) return
    let checks: PromiseSettledResult<PaymentItem>[] = []
    const isStillHere = await run(
      () => settleInPool(targets, readTarget),
      (outcomes) => (checks = outcomes),
    )
    if (!isStillHere) return
    if (!checks.some(isAnswered)) return void notify.error(NOT_CHECKED)
    const latest = targets.filter((_, at) => {
      const outcome = checks[at]!
      return isAnswered(outcome) && outcome.value.can_delete_latest !== false
    })
    if (!latest.length)
      return void notify.error('선택한 항목은 모두 최신 납부 내역이 아니어서 삭제할 수 없습니다.')
    await deleteThem(
      async () => {
        const outcomes = await settleInPool(latest, ({ detailId }) => deletePaymentItem(center, detailId!))
        const deleted = latest.filter((_, at) => isAnswered(outcomes[at]!))
        if (!deleted.length) throw (outcomes[0] as PromiseRejectedResult).reason
        return deleted
      },
      (deleted) => {
        leave(deleted)
        if (deleted.length === targets.length) return void notify.success('삭제 완료')
        notify.error(
          `일부 항목을 삭제하지 못했습니다. 삭제 완료 ${formatCount(deleted.length)}건 / 전체 ${formatCount(targets.length)}건입니다. 목록에서 남은 항목을 확인해 주세요.`,
        )
      },
    )
  }

  async function readTarget({ detailId }: PaymentTarget) {
    if (!detailId) throw new ClientError('납부 상세 ID를 찾지 못했습니다.')
    return readPaymentItem(center, detailId)
  }

  /** The payment as it stands now, while it may still be worked on. */
  async function check(target: PaymentTarget, failure: string) {
    if (!mayStart()) return undefined
    notChecked = failure
    let found: Awaited<ReturnType<typeof readTarget>> | undefined
    await checking.run(
      () => readTarget(target),
      (item) => (found = item),
    )
    return mayStart() ? found : undefined
  }

  /** The list is read again in any case: after a lost answer only it tells what is left. */
  async function deleteThem<Answer>(write: () => Promise<Answer>, done: (answer: Answer) => unknown) {
    await run(write, done)
    await list.reload()
  }

  function leave(gone: PaymentTarget[]) {
    list.rows.value = list.rows.value.filter((row) => !gone.some(({ id }) => id === row.id))
    list.selectedIds.value = list.selectedIds.value.filter(
      (key) => !gone.some(({ id }) => String(id) === String(key)),
    )
  }
}
