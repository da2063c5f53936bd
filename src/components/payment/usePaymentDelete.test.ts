import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import { usePaymentDelete } from './usePaymentDelete'

it('asks one question at a time, and takes leaving for a no', async () => {
  const scope = effectScope()
  const { deleteTargets, requestDelete, resolveDelete } = scope.run(usePaymentDelete)!
  const first = requestDelete([{ id: 1 }])
  expect(await requestDelete([{ id: 2 }])).toBe(false)
  expect(deleteTargets.value).toEqual([{ id: 1 }])
  resolveDelete(true)
  expect([await first, deleteTargets.value]).toEqual([true, []])

  const last = requestDelete([{ id: 3 }])
  scope.stop()
  expect(await last).toBe(false)
})
