import { ClientError } from '@/utils/clientError'
import { answerFields, fieldMessage } from '@/utils/answerFields'
import { bodySentence, errorMessage } from '@/utils/errorMessage'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

const MEMBER_FIELD_LABELS: Record<string, string> = {
  name: '이름',
  member_id: '회원번호',
  gender: '성별',
  birth: '생년월일',
  tel: '전화번호',
  tel_relation: '관계',
  sub_tel: '추가 전화번호',
  sub_tel_relation: '추가 전화번호 관계',
  email: '이메일',
  school: '학교/직장',
  address: '주소',
  address_detail: '상세 주소',
  start_day: '가입일',
  end_day: '이용종료일',
  end_reason: '이용종료 사유',
  status: '상태',
  attendance_alert_type: '출석 알림 방식',
  payment_alert_type: '납부 알림 방식',
  transport_alert_type: '차량 알림 방식',
  additional_info: '추가 정보',
  tags: '태그',
  photo_file: '사진',
  lesson_schedules: '수강 수업',
  prospect_id: '전환 대상',
}

/** What the server objects to, by field; nothing of an answer that must not be shown. */
export async function memberFieldErrors(error: unknown): Promise<Record<string, string>> {
  if (!(await errorMessage(error, ''))) return {}
  const messages = Object.entries(answerFields(error)).map(([field, value]) => [field, fieldMessage(value)])
  return Object.fromEntries(messages.filter(([field, text]) => text && field! in MEMBER_FIELD_LABELS))
}

/** One sentence for a refused save: about the whole, else about the first field. */
export async function memberFormErrorText(
  error: unknown,
  fallback = '요청 처리 중 문제가 발생했습니다.',
): Promise<string> {
  // Uploads speak of handing in; the button here saves.
  if (error instanceof ClientError) return error.message.replaceAll('제출', '저장')
  if (!(await errorMessage(error, ''))) return (await bodySentence(error)) || fallback
  const { detail, ...fields } = answerFields(error)
  if (detail) return fieldMessage(detail) || fallback
  const [field = '', value] = Object.entries(fields)[0] ?? []
  const text = fieldMessage(value)
  return text ? `${applyCurrentMemberTitle(MEMBER_FIELD_LABELS[field] ?? field)}: ${text}` : fallback
}
