import { expect, test, vi } from 'vitest'
import { signIn } from '@/api/accounts'
import * as phonePush from '@/core/device/phoneApp/push'
import { readTokenUserId } from '@/core/session/authSession'
import { biometricLogin } from '@/core/session/biometricLogin'
import { pauseSession } from '@/core/session/sessionPause'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { fill, press } from '../../../tests/page'
import SignInAgain from './SignInAgain.vue'

const server = useLocalServer()

test.each(['a password', 'a fingerprint'])(
  'the phone belongs to the person who signs in over a covered page with %s',
  async (means) => {
    await server.signIn('owner')
    const claim = vi.spyOn(phonePush, 'applyNativeAccessToken').mockRejectedValue(new Error('offline'))
    const tokens = await signIn('staff', 'orvena', false)
    vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'android' })
    vi.spyOn(biometricLogin, 'consumeAutomaticLogin').mockReturnValue(means === 'a fingerprint')
    vi.spyOn(biometricLogin, 'login').mockResolvedValue(tokens)
    pauseSession('1')
    const ui = { overlay: '', content: '' }
    const { router } = await mountApp(SignInAgain, { content: {}, ui }, '/center/A1/member')
    if (means === 'a password') {
      await fill('아이디', 'staff')
      await fill('비밀번호', 'orvena')
      await press('로그인')
    }
    // Another person's unsaved input is discarded only after a question.
    await press('저장하지 않고 로그인')
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/select-center'))
    await vi.waitFor(() => expect(claim).toHaveBeenCalledOnce())
    expect(readTokenUserId(claim.mock.lastCall![0])).toBe('2')
  },
)
