/*
 * Switches a tool against the local server and checks the window event, the stored state and the
 * refusal of an outdated switch.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { statusOf } from '@/core/errors'
import { useLocalServer } from '../../tests/localServer'
import { fetchToolUsage, setToolUsage } from './tools'

const server = useLocalServer()

test('tells every open screen when a tool was switched, and nothing when somebody else was first', async () => {
  await server.signIn()
  const heard = vi.fn()
  const listen = ({ detail }: CustomEvent) => heard(detail)
  window.addEventListener('tools-usage-changed', listen)
  // Runs even if an assertion fails, so the listener doesn't outlive the test.
  onTestFinished(() => window.removeEventListener('tools-usage-changed', listen))

  const record = await setToolUsage('A1', 'inventory', false, true)
  expect(heard.mock.calls).toEqual([[{ code: 'A1', toolId: 'inventory', enabled: false, is_admin: true }]])
  expect(await fetchToolUsage('A1', 'inventory')).toEqual(record)
  expect((await fetchToolUsage('A1')).tools?.inventory).toEqual({ enabled: false, can_access: false })

  // The tool is already off, so expecting `true` conflicts. The event is sent only after a
  // successful request, hence still one call.
  const refusal = await setToolUsage('A1', 'inventory', false, true).catch(statusOf)
  expect([refusal, heard.mock.calls.length]).toEqual([409, 1])
})
