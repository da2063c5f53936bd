import { codeOf, isRefusedKey } from './biometricLogin'

const SENTENCES: Record<string, string> = {
  CANCELLED: '',
  BUSY: '',
  LOCKED_OUT:
    '생체인증이 잠겼습니다. 휴대폰 잠금을 해제한 뒤 다시 시도하거나 아이디와 비밀번호로 로그인해 주세요.',
  NOT_ENROLLED: '휴대폰 설정에서 지문 또는 얼굴을 등록해 주세요.',
  UNAVAILABLE: '이 기기에서 생체인증을 사용할 수 없습니다. 아이디와 비밀번호로 로그인해 주세요.',
  AUTH_FAILED: '생체인증을 완료하지 못했습니다. 다시 시도해 주세요.',
  STORAGE_ERROR: '생체인증 로그인 정보를 저장하거나 읽지 못했습니다. 아이디와 비밀번호로 로그인해 주세요.',
}

/** Message for the user; empty if none is needed. */
export function biometricErrorMessage(error: unknown): string {
  if (isRefusedKey(error))
    return '생체인증 로그인 정보가 만료되었거나 변경되었습니다. 아이디와 비밀번호로 다시 설정해 주세요.'
  return (
    SENTENCES[codeOf(error) ?? ''] ??
    '생체인증 로그인을 완료하지 못했습니다. 네트워크 상태를 확인한 뒤 다시 시도해 주세요.'
  )
}
