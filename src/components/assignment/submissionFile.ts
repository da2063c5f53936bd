import { formatFileSize } from '@/utils/profilePhoto'

export const MOST_MEGABYTES = 50

/** The permitted file types, grouped as the dialog explains them. */
export const FILE_GROUPS = {
  이미지: ['jpg', 'jpeg', 'png', 'gif', 'webp', 'heic'],
  문서: ['pdf', 'doc', 'docx', 'hwp', 'hwpx', 'txt'],
  엑셀: ['xls', 'xlsx', 'csv'],
  PPT: ['ppt', 'pptx'],
  영상: ['mp4', 'mov', 'avi', 'mkv', 'webm'],
  음성: ['mp3', 'wav', 'm4a'],
  압축: ['zip', 'rar', '7z', 'alz', 'egg'],
}
export const ALLOWED_EXTENSIONS = Object.values(FILE_GROUPS).flatMap((group) =>
  group.map((type) => `.${type}`),
)
/** Programs are refused: they would run on the computer of the person who opens them. */
const PROGRAMS = /^\.(exe|bat|cmd|com|msi|ps1|sh|apk|app|jar|js|html|php|jsp|py)$/

/** Returns why a file can't be submitted, or an empty string. */
export function refuseSubmissionFile({ name, size }: Pick<File, 'name' | 'size'>) {
  const extension = /.(\.[^.]*)$/.exec(name.trim().toLowerCase())?.[1] ?? ''
  if (PROGRAMS.test(extension)) return `보안 정책에 따라 ${extension} 형식은 업로드할 수 없습니다.`
  if (!ALLOWED_EXTENSIONS.includes(extension))
    return `지원하지 않는 형식입니다. (현재: ${extension || '확장자 없음'})`
  if (!size) return '빈 파일은 첨부할 수 없습니다.'
  if (size <= MOST_MEGABYTES * 1024 ** 2) return ''
  return `최대 ${MOST_MEGABYTES}MB까지 업로드할 수 있습니다. (현재 ${formatFileSize(size)})`
}
