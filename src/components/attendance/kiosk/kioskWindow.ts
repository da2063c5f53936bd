import type { Router } from 'vue-router'
import { hasWindowsOfItsOwn } from '@/core/device/platform'

/**
 * Opens a kiosk beside this window; false where no second window can be had. It keeps its opener: only then may it close
 * itself, and is signed in where the session belongs to one window.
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
