/*
 * Checks which reason, if any, is given for refusing a file by its name, size and rules.
 */
import { expect, it } from 'vitest'
import { refuseMemoAttachment } from './memoAttachment'

const MEGABYTE = 1_048_576
const rules = { enabled: true, allowed_extensions: ['.pdf', '.png', '.hwp'], max_bytes: 50 * MEGABYTE }

// A name without a dot counts as its own extension, so 'pdf' passes. The 11 MB picture is under
// the general limit and fails only once image upload is enabled.
it.each([
  ['신청서.PDF', 1, {}, ''],
  ['신청서.pdf', 1, { enabled: false }, '파일 첨부 설정을 확인해 주세요.'],
  ['pdf', 1, {}, ''],
  ['신청서.exe', 1, {}, '지원하지 않는 파일 형식입니다.'],
  ['신청서.pdf', 0, {}, '빈 파일은 첨부할 수 없습니다.'],
  ['신청서.pdf', 50 * MEGABYTE, {}, ''],
  ['신청서.pdf', 50 * MEGABYTE + 1, {}, '파일은 최대 50MB까지 첨부할 수 있습니다.'],
  ['사진.png', 11 * MEGABYTE, {}, ''],
  ['사진.png', 11 * MEGABYTE, { image_upload_enabled: true }, '사진은 최대 10MB까지 첨부할 수 있습니다.'],
])('%s with %i bytes and %j', (name, size, change, reason) =>
  expect(refuseMemoAttachment({ name, size }, { ...rules, ...change })).toBe(reason),
)
