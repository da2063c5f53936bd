import { ClientError } from '../clientError'

const SENTENCES = {
  damaged: '파일이 손상되었거나 일부만 저장되어 있습니다. 엑셀에서 다시 저장한 뒤 선택해 주세요.',
  encrypted: '암호가 걸린 파일입니다. 암호를 해제해 저장한 뒤 다시 선택해 주세요.',
  foreign: '엑셀 또는 CSV 파일이 아닙니다. 파일을 확인해 주세요.',
  old: '이전 형식(.xls)의 파일입니다. 엑셀에서 .xlsx 형식으로 저장한 뒤 다시 선택해 주세요.',
  tooLarge: '파일의 내용이 너무 많습니다. 필요한 행만 남겨 다시 선택해 주세요.',
}

/** Stops reading a file with a message that tells the user why. */
export function refuse(reason: keyof typeof SENTENCES): never {
  throw new ClientError(SENTENCES[reason])
}
