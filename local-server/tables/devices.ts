import type { UserDevice } from '../../src/core/device/userDevices'
import { table } from '../core/store'

interface Device extends UserDevice {
  user: number
  fcm_token: string
}
const device = (id: number, user: number, device_type: string, device_name: string | null, hours: number) => {
  const seen = new Date(Date.now() - hours * 3_600_000).toISOString()
  const created_at = seen
  const last_seen_at = device_name ? seen : null
  return {
    id,
    user,
    device_type,
    device_name,
    is_active: hours < 500,
    last_seen_at,
    created_at,
    fcm_token: '',
  }
}
export const devices = table<Device>('devices', () => [
  device(1, 1, 'android', 'Samsung Galaxy S24 Ultra', 0.4),
  device(2, 1, 'ios', 'Apple iPhone 15', 5),
  device(3, 1, 'web', '웹 앱', 80),
  device(4, 1, 'android', null, 900),
])
