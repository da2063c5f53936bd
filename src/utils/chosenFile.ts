import { ClientError } from './clientError'

/** Reads a file that the user has chosen. Browsers refuse to read or send it once it has been saved again, renamed or moved. */
export const readChosenFile = (file: Blob) =>
  file.arrayBuffer().catch(() => {
    throw new ClientError('선택한 뒤에 파일이 바뀌었거나 옮겨졌습니다. 파일을 다시 선택해 주세요.')
  })

/** Throws an error with a message for the user if the file can no longer be sent. */
export const checkChosenFile = (file: Blob) => readChosenFile(file.slice(0, 1))
