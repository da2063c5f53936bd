import { nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useOpenUntilGone } from './useOpenUntilGone'

test('opens the dialog again if something is chosen while it closes', async () => {
  const shown = ref<number | false>(1)
  const tellOwner = vi.fn(() => (shown.value = false))
  const { open, afterLeave } = useOpenUntilGone(() => shown.value, tellOwner)
  open.value = false
  shown.value = 2
  await nextTick()
  afterLeave()
  expect([open.value, tellOwner.mock.calls.length]).toEqual([true, 0])

  open.value = false
  afterLeave()
  await nextTick()
  expect([open.value, shown.value]).toEqual([false, false])
})
