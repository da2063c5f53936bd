import { ClientError } from './clientError'

/**
 * The contents of a file that somebody has chosen. Browsers give it only as it was then: once it was saved anew, renamed or moved it
 * can neither be read nor sent, however often people try.
 */
export const readChosenFile = (file: Blob) =>
  file.arrayBuffer().catch(() => {
    throw new ClientError('선택한 뒤에 파일이 바뀌었거나 옮겨졌습니다. 파일을 다시 선택해 주세요.')
  })

/** Fails with the sentence to show when a file can't be sent any more. */
export const checkChosenFile = (file: Blob) => readChosenFile(file.slice(0, 1))
