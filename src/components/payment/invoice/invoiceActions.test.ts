import { expect, it } from 'vitest'
import type { PayssamConnection, PayssamInvoice } from '@/api/payssam'
import { offeredActions } from './invoiceActions'

const BILL = { state: 'W', connection_enabled: true, environment: 'live' }
const CONNECTION = { active: true, environment: 'live', can_manage: true }

it.each([
  [{ state: 'draft' }, {}, ['send']],
  [{ state: 'draft' }, { active: false }, []],
  [{}, {}, ['resend', 'destroy']],
  [{}, { environment: 'sandbox' }, ['destroy']],
  [{ connection_enabled: undefined }, {}, ['destroy']],
  [{ state: 'F' }, { active: false }, ['cancel']],
  [{ state: 'F' }, { can_manage: false }, []],
  [{ state: 'C' }, {}, []],
  [{ state: 'D' }, {}, []],
  [{ state: 'unknown' }, {}, []],
  [{ state: 'failed' }, {}, []],
])('a bill with %o and a connection with %o offers %j', (invoice, connection, actions) => {
  expect(
    offeredActions(
      { ...BILL, ...invoice } as PayssamInvoice,
      { ...CONNECTION, ...connection } as PayssamConnection,
    ),
  ).toEqual(actions)
})
