import { useNotifications } from '@/core/overlay/notifications'
import { withParticle } from '@/utils/particles'

export const savedFileText = (name: string, kind = '파일') =>
  `${withParticle(kind, '이')} Documents 폴더에 저장되었습니다: ${name}`

const KAKAOTALK_HINT = '카카오톡에서 파일이 저장되지 않으면 이 페이지를 크롬이나 사파리에서 열어 주세요.'

/**
 * Shows where `saveFile` has stored a file: the phone app has no list of downloads. The browser inside KakaoTalk, in which guardians
 * open links, often drops downloads without a word.
 */
export function tellSavedFile(name: string | undefined, kind?: '엑셀 파일') {
  const notices = useNotifications()
  if (name) notices.success(savedFileText(name, kind), { timeout: 6000 })
  else if (navigator.userAgent.includes('KAKAOTALK')) {
    // People press again when no file comes: show the hint once.
    notices.withdraw([KAKAOTALK_HINT])
    notices.info(KAKAOTALK_HINT, { timeout: 10_000 })
  }
}
