import type { Router } from 'vue-router'
import { hasWindowsOfItsOwn } from '@/core/device/platform'

/**
 * Opens a kiosk in a second window. Returns false if that isn't possible. The kiosk needs its `opener` to close itself, and to
 * be signed in where sessions belong to one window.
 */
export function openKioskWindow(router: Router, address: string): boolean {
  return (
    hasWindowsOfItsOwn() && !!window.open(router.resolve(address).href, '_blank', 'width=1024,height=768')
  )
}

const addressKey = (center: string) => `ua_lock_last_url:${center}`
export const readLastKiosk = (center: string) => localStorage.getItem(addressKey(center)) ?? ''
export const rememberLastKiosk = (center: string, address: string) =>
  localStorage.setItem(addressKey(center), address)
