import { registerPlugin } from '@capacitor/core'
import type { BiometricVault } from '@/core/session/biometricLogin'

/** Plugins of the phone app's own native code. */
export const orientation = registerPlugin<{
  setPresentation(options: { enabled: boolean }): Promise<void>
}>('OrvenaOrientation')
export const biometricVault = registerPlugin<BiometricVault>('OrvenaBiometric')
