import { expect, it } from 'vitest'
import { ref } from 'vue'
import { resolveActiveCenter, resolveActiveRole } from './activeCenter'

it.each([
  [{ activeCenter: 'A1', activeRole: ' Staff ' }, 'A1', 'staff'],
  [{ activeCenter: ref('A1') }, 'A1', ''],
  [{ activeCenter: { center: { code: 'A1' }, membership: { role: 'driver' } } }, 'A1', 'driver'],
  [{ centerCode: '{"center_code":"A1"}' }, 'A1', ''],
  [{ activeCenter: '20260302' }, '20260302', ''],
  [{}, 'stored', 'admin'],
  [undefined, 'stored', 'admin'],
])('%j', (holder, center, role) => {
  if (!Object.keys(holder ?? {}).length) {
    localStorage.setItem('active_center', 'another window’s')
    localStorage.setItem('activeCenter', 'of an earlier version')
    sessionStorage.setItem('active_center', '{"code":"stored","role":"admin"}')
  }
  expect([resolveActiveCenter(holder), resolveActiveRole(holder)]).toEqual([center, role])
})
