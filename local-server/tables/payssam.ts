import type { PayssamConnection } from '../../src/api/payssam'
import { table } from '../core/store'

export const payssamConnections = table<PayssamConnection & { id: number }>('payssam connections', () => [
  {
    id: 1,
    available: true,
    can_manage: true,
    requested: false,
    enabled: false,
    review_status: '',
    active: false,
    environment: 'sandbox',
    has_history: false,
  },
])
