/*
 * Checks which files are refused and with which reason.
 */
import { expect, it } from 'vitest'
import { refuseSubmissionFile } from './submissionFile'

const MB = 1024 ** 2
const unsupported = (extension: string) => `지원하지 않는 형식입니다. (현재: ${extension})`
const tooLarge = (size: string) => `최대 50MB까지 업로드할 수 있습니다. (현재 ${size})`

// The type is checked before the size, so a 90 MB program is refused as a program. Exactly 50 MB
// passes; one byte more fails, although its rounded size still reads 50.0MB.
it.each([
  ['REPORT.PDF', 50 * MB, ''],
  [' 품새.최종.mp4 ', 1, ''],
  ['품새.mp4', 50 * MB + 1, tooLarge('50.0MB')],
  ['품새.mp4', 2.3 * 1024 * MB, tooLarge('2.3GB')],
  ['빈 글.txt', 0, '빈 파일은 첨부할 수 없습니다.'],
  ['놀이.EXE', 90 * MB, '보안 정책에 따라 .exe 형식은 업로드할 수 없습니다.'],
  ['사진.jpg.heif', 90 * MB, unsupported('.heif')],
  ['.pdf', 1, unsupported('확장자 없음')],
  ['README', 1, unsupported('확장자 없음')],
])('for %j with %i bytes, returns: %s', (name, size, reason) => {
  expect(refuseSubmissionFile({ name, size })).toBe(reason)
})
