/** Shown when the server gives no reason. */
export const FAILED = '요청을 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'
/** Shown for an empty file, a file with headings only, or one without a table. */
export const NO_ROWS =
  '파일에서 가져올 행을 찾지 못했습니다. 양식의 제목 행 아래에 내용을 입력했는지 확인해 주세요.'
