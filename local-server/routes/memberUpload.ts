/*
 * Passes an uploaded member list to the shared import, together with the settings for members: the
 * number column, the accepted headers and the starting values.
 */
import type { Subsystem } from '../core/server'
import { takePeople } from '../core/uploadedPeople'
import { members } from '../tables/members'

/**
 * Several headers may fill one field: 휴대폰 and 연락처 both lead to `tel`. Numbers must consist of
 * digits only, so "12a" doesn't match.
 */
const routes: Subsystem = (on) =>
  on('POST /member/bulk-upload/', (call) =>
    takePeople(call, call.rows(members), {
      numberHeader: '회원번호',
      numberField: 'member_id',
      isNumber: /^\d+$/,
      refusal: '회원번호는 숫자로 입력해 주세요.',
      left: '이용종료',
      columns: {
        이름: 'name',
        전화번호: 'tel',
        '주 연락처': 'tel',
        연락처: 'tel',
        휴대폰: 'tel',
        '추가 전화번호': 'sub_tel',
        '보조 연락처': 'sub_tel',
        '추가 연락처': 'sub_tel',
        성별: 'gender',
        생년월일: 'birth',
        이메일: 'email',
        '학교/직장': 'school',
        주소: 'address',
        '상세 주소': 'address_detail',
        가입일: 'start_day',
        이용종료일: 'end_day',
        퇴원일: 'end_day',
      },
      defaults: { status: '이용중', tags: [], lesson_schedules: [], photo_url: '', linked_users: [] },
    }),
  )
export default routes
