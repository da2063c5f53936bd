import { useNotifications } from '@/core/overlay/notifications'
import { withParticle } from '@/utils/particles'

export const savedFileText = (name: string, kind = '파일') =>
  `${withParticle(kind, '이')} Documents 폴더에 저장되었습니다: ${name}`

/** Shows where `saveFile` has stored a file: the phone app has no list of downloads. */
export function tellSavedFile(name: string | undefined, kind?: '엑셀 파일') {
  if (name) useNotifications().success(savedFileText(name, kind), { timeout: 6000 })
}
