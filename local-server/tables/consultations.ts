import type { Consultation, ConsultationStatus } from '../../src/api/consultations'
import { table } from '../core/store'

export interface ConsultationRow {
  id: number
  revision?: number
  member: number | null
  prospect: number | null
  homepage_inquiry: Consultation['homepage_inquiry']
  status: ConsultationStatus
  scheduled_at: string | null
  content: string
  tag_ids: number[]
}
const CONTENTS = [
  '<p>체험 수업 <strong>만족</strong>, 다음 달 등록 예정</p><ul><li>월·수 반 희망</li><li>차량 이용</li></ul>',
  '<p>승급 심사 준비와 여름 방학 특강 시간표를 함께 살펴보고 다음 주에 다시 통화하기로 했습니다.</p>',
  '<p>형제 할인 안내</p>',
  '',
]
const INQUIRY = { name: '윤하늘', phone: '01055501234', preferred_time: '평일 오후 3시 이후' }

export const consultations = table<ConsultationRow>('consultations', (make) =>
  make.list(34, (id) => ({
    id,
    member: id % 5 < 3 ? make.int(1, 9) : null,
    prospect: id % 5 === 3 ? make.int(1, 14) : null,
    homepage_inquiry: id % 5 === 4 ? INQUIRY : null,
    status: make.pick(['reserved', 'done', 'done', 'cancelled']),
    scheduled_at: id % 11 ? `${make.day(make.int(-200, 12))}T${make.int(10, 19)}:30:00+09:00` : null,
    content: make.pick(CONTENTS),
    tag_ids: make.pick([[], [1], [2, 3]]),
  })),
)
