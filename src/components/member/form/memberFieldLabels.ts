import type { MemberFormState } from '@/components/shared/person-form/memberFormState'

type FormLabels = Record<Exclude<keyof MemberFormState, 'photo_url'>, string>
/**
 * Labels of the form's fields by the server's field names. They also name fields that a colleague has changed meanwhile:
 * without a label, the change would be overwritten silently.
 */
export const MEMBER_FIELD_LABELS: FormLabels & Record<string, string> = {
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
