import type { Ref } from 'vue'
import { useRouter } from 'vue-router'
import { deletePaymentItem, readPaymentItem, type PaymentItem } from '@/api/payments'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import type { Table } from '@/composables/table/useTable'
import { useWrite } from '@/composables/useWrite'
import { failureKind, NOT_DELETED } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { settleInPool } from '@/utils/pool'
import { UNCERTAIN_DELETION, type usePaymentDelete } from '../usePaymentDelete'
import type { PaymentTarget } from './targets'

const NOT_CHECKED = '삭제 가능한 납부 내역인지 확인하지 못했습니다.'
const isUnclear = (outcome: PromiseSettledResult<unknown>) =>
  outcome.status === 'rejected' && failureKind(outcome.reason) === 'uncertain'
const isAnswered = <Answer>(outcome: PromiseSettledResult<Answer>) => outcome.status === 'fulfilled'

/**
 * Corrects and deletes payments of a list. That is possible only for a member's latest payment, so each one is loaded first: the
 * list may be outdated.
 */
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
  const {
    busy: isDeleting,
    problem,
    run,
  } = useWrite(NOT_DELETED, {
    uncertain: UNCERTAIN_DELETION,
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

  /** Opens the first selected payment: each correction has a page of its own. */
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
    if (!(await requestDelete([asked(target, item)])) || !mayStart()) return
    await deleteThem(
      [target],
      () => deletePaymentItem(center, target.detailId!),
      () => {
        leave([target])
        notify.success('삭제 완료')
      },
    )
  }

  /** Returns what the question before deleting shows: the payment as just loaded, because the list may be hours old. */
  function asked(target: PaymentTarget, { id, amount, actual_payment_date }: PaymentItem) {
    return { ...target, id, member_name: list.distinctName(target), amount, actual_payment_date }
  }

  async function removeSelected() {
    const targets = [...list.selectedRows.value]
    if (!mayStart() || !targets.length) return
    let checks: PromiseSettledResult<PaymentItem>[] = []
    const isStillHere = await run(
      () => settleInPool(targets, readTarget),
      (outcomes) => (checks = outcomes),
    )
    if (!isStillHere) return
    if (!checks.some(isAnswered)) return void notify.error(NOT_CHECKED)
    const latest = targets.flatMap((target, at) => {
      const outcome = checks[at]!
      const mayGo = isAnswered(outcome) && outcome.value.can_delete_latest !== false
      return mayGo ? [{ target, question: asked(target, outcome.value) }] : []
    })
    if (!latest.length)
      return void notify.error('선택한 항목은 모두 최신 납부 내역이 아니어서 삭제할 수 없습니다.')
    const questions = latest.map(({ question }) => question)
    if (!(await requestDelete(questions, targets.length - latest.length)) || !mayStart()) return
    let unclear = 0
    await deleteThem(
      latest.map(({ target }) => target),
      async () => {
        const outcomes = await settleInPool(latest, ({ target }) =>
          deletePaymentItem(center, target.detailId!),
        )
        unclear = outcomes.filter(isUnclear).length
        const deleted = latest.filter((_, at) => isAnswered(outcomes[at]!)).map(({ target }) => target)
        if (deleted.length) return deleted
        throw ((outcomes.find(isUnclear) as PromiseRejectedResult) ?? outcomes[0]).reason
      },
      (deleted) => {
        leave(deleted)
        if (deleted.length === targets.length) return void notify.success('삭제 완료')
        notify.error(
          `일부 항목${unclear ? '의 삭제 결과를 확인하지' : '을 삭제하지'} 못했습니다. 삭제 완료 ${formatCount(deleted.length)}건 / 전체 ${formatCount(targets.length)}건입니다. 목록에서 남은 항목을 확인해 주세요.`,
        )
      },
    )
  }

  async function readTarget({ detailId }: PaymentTarget) {
    if (!detailId) throw new ClientError('납부 상세 ID를 찾지 못했습니다.')
    return readPaymentItem(center, detailId)
  }

  /** Loads the payment. Returns nothing if it can't be corrected or deleted any more. */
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

  /** Deletes payments, then loads the list again in any case: a request without a response may have succeeded. */
  async function deleteThem<Answer>(
    targets: PaymentTarget[],
    write: () => Promise<Answer>,
    done: (answer: Answer) => unknown,
  ) {
    await run(write, done)
    // Once a payment is deleted, its row shows the member's previous one, which must not stay selected.
    if (problem.value === 'uncertain') unselect(targets)
    await list.reload()
  }

  function leave(gone: PaymentTarget[]) {
    list.rows.value = list.rows.value.filter((row) => !gone.some(({ id }) => id === row.id))
    unselect(gone)
  }

  function unselect(gone: PaymentTarget[]) {
    list.selectedIds.value = list.selectedIds.value.filter(
      (key) => !gone.some(({ id }) => String(id) === String(key)),
    )
  }
}
