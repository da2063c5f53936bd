import { registerPlugin } from '@capacitor/core'
import type { BiometricVault } from '@/core/session/biometricLogin'

/** What the phone app's own native code offers. */
export const orientation = registerPlugin<{
  setPresentation(options: { enabled: boolean }): Promise<void>
}>('OrvenaOrientation')
export const biometricVault = registerPlugin<BiometricVault>('OrvenaBiometric')
