import { proxyRefs, ref, shallowRef } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { keepFocus } from '@/core/overlay/keepFocus'
import { latestOpening } from '@/core/overlay/overlay'
import { inventoryApi as api } from './api'
import {
  isClosed,
  type InventoryAssignment,
  type InventoryItem,
  type InventoryOperation,
  type StockAction,
} from './records'
import { FAILED } from '../shared/texts'

type Id = number | string
/**
 * An action on an item. `assignment`: what somebody has been given or lent, for an action such as its return. `operation`: the
 * history entry to undo.
 */
export interface StockTask {
  action: StockAction
  item: InventoryItem
  assignment?: InventoryAssignment
  operation?: InventoryOperation
}
export type ItemDialogs = ReturnType<typeof useItemDialogs>

const CLOSED = '이미 취소되거나 남은 수량이 없는 내역입니다. 최신 목록을 확인해 주세요.'

/** State of an item's detail dialog and action dialog. Both load the latest item first, since list rows may be outdated. */
export function useItemDialogs(
  code: string,
  options: {
    /** Waits until the settings contain today's date, the latest day for which an action can be recorded. */
    settled: () => Promise<unknown>
    /** The list is outdated and must be loaded again. */
    reload: () => unknown
  },
) {
  const detail = shallowRef<InventoryItem>()
  const isDetailOpen = ref(false)
  const task = shallowRef<StockTask>()
  const isTaskOpen = ref(false)
  const { busy, error, run } = useWrite(FAILED, { uncertain: false, owner: latestOpening })
  return proxyRefs({ detail, isDetailOpen, task, isTaskOpen, busy, error, show, begin })

  /**
   * Loads data, then opens a dialog. The clicked button is disabled while loading; it gets the focus back first, so that the
   * dialog can return it there.
   */
  async function open<Latest>(read: () => Promise<Latest>, done: (latest: Latest) => unknown) {
    let goOn = (): unknown => undefined
    await keepFocus(() => run(read, (latest) => void (goOn = () => done(latest))))
    goOn()
  }

  async function show(item: Id) {
    await open(
      () => api.item(code, item),
      (latest) => {
        detail.value = latest
        isDetailOpen.value = true
      },
    )
  }

  /** Opens an action's dialog with the latest data. `close` closes the current dialog first, then calls `goOn`. */
  async function begin(
    action: StockAction,
    of: { item: Id; assignment?: Id; operation?: InventoryOperation },
    close = (goOn: () => void) => goOn(),
  ) {
    const read = () =>
      Promise.all([
        api.item(code, of.item),
        of.assignment === undefined ? undefined : api.assignment(code, of.assignment),
        options.settled(),
      ])
    await open(read, ([item, assignment]) => {
      if (assignment && isClosed(assignment)) {
        error.value = CLOSED
        return void options.reload()
      }
      close(() => {
        task.value = { action, item, assignment, operation: of.operation }
        isTaskOpen.value = true
      })
    })
  }
}
