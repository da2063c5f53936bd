/*
 * Generates the sample notifications of several accounts from a few short lists of story
 * templates. For each account the templates are repeated until the wanted count is reached, and
 * each copy gets a sender, a time and a read state from its position. The lists are then joined
 * and numbered in one go, so ids are unique across accounts, and a larger count for one account
 * shifts the ids of those after it.
 */
import type { InboxItem } from '../../src/api/inbox'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'

type InboxRow = InboxItem & { id: number; user: number }
/**
 * A template has no id, which is set after all lists are joined, and its data is optional, because
 * the centre code is added for each copy.
 */
type Story = Omit<InboxItem, 'id' | 'data'> & { data?: object }

/** Notifications for guardians: with and without a title or a linked record, sent in different ways. */
const FOR_GUARDIANS: Story[] = [
  { alert_type: 'attendance', send_type: 'push', title: '정하린 출석', body: '15:02에 출석했습니다.' },
  {
    alert_type: 'evaluation',
    send_type: 'push',
    title: '',
    body: '4월 평가 결과가 공개되었습니다.',
    data: { entry_id: 113 },
  },
  {
    alert_type: 'grade',
    send_type: 'kakao',
    title: '영어 주간시험 4회',
    body: '성적표를 확인해 주세요.',
    data: { entry_id: uuidOf(162) },
  },
  { alert_type: 'payment', send_type: 'sms', title: '', body: '이번 달 교육비 납부일은 25일입니다.' },
  {
    alert_type: 'member_report',
    send_type: 'inbox',
    title: '',
    body: '이번 달 학습 태도와 다음 달 계획을 담았습니다.',
    data: { entry_id: uuidOf(2012) },
  },
  { alert_type: 'boarding', send_type: 'push', title: '1호차 탑승', body: '가온초 후문에서 탑승했습니다.' },
  {
    alert_type: 'exam',
    send_type: 'push',
    title: '단원 평가가 열렸습니다',
    body: '오늘 밤 10시까지 응시할 수 있습니다.',
    // 정하린 hasn't taken this exam yet.
    data: { participant_id: uuidOf(12) },
  },
  {
    alert_type: 'manual',
    send_type: 'sms',
    title: '이번 주 토요일 발표회 준비물과 주차 안내, 관람하시는 보호자께 드리는 부탁 말씀입니다',
    body: '주차장이 좁습니다.\n가까운 공영 주차장을 이용해 주세요.\n발표회는 오전 10시에 시작합니다.',
  },
  { alert_type: 'leave', send_type: 'push', title: '', body: '정도윤 님이 18:55에 하원했습니다.' },
  { alert_type: 'consult', send_type: '', title: '상담 예약 확정', body: '목요일 오후 4시에 뵙겠습니다.' },
]
/**
 * The lesson id and the name in the text both belong to sample lesson 9, whose sign-ups need
 * manual approval. Keep them in step with the lessons table.
 */
const SIGN_UP: Story = {
  alert_type: 'lesson_registration',
  send_type: 'push',
  title: '수강 신청이 들어왔습니다',
  body: '정하린 님이 주니어 선수반을 신청했습니다.',
  data: { lesson_id: 9, member_id: '12' },
}
const FOR_STAFF: Story[] = [
  SIGN_UP,
  {
    alert_type: 'consult',
    send_type: 'push',
    title: '새 상담 문의',
    body: '윤하늘 님이 상담을 신청했습니다.',
  },
  { alert_type: 'payment_complete', send_type: 'inbox', title: '', body: '정하린 150,000원' },
]
const WELCOME: Story = {
  alert_type: 'manual',
  send_type: 'inbox',
  title: '오르베나에 오신 것을 환영합니다',
  body: '교육기관을 개설하거나 초대코드로 연결해 보세요.',
}

/**
 * Returns an account's sample notifications, newest first. The first few are unread. They come from all of
 * the given centres.
 */
function received(make: Sample, user: number, stories: Story[], count: number, centers: string[]) {
  // 09:00 in Korea, but never in the future.
  const latest = Math.min(Date.now(), Date.parse(`${make.today}T00:00Z`))
  return Array.from({ length: count }, (_, at) => {
    // Data is taken out of the template so that it can be merged with the centre code below.
    // Spreading it is fine when it is undefined.
    const { data, ...story } = stories[at % stories.length]!
    // The centre changes after each full pass through the templates, not after each row. With ten
    // templates and two centres, rows 0 to 9 belong to the first, 10 to 19 to the second, and 20
    // to 29 to the first again.
    const center = centers[Math.floor(at / stories.length) % centers.length]
    // The gaps grow with the position, which keeps the list newest first: row 0 is 5 minutes old,
    // row 4 is 4 ** 1.5 * 20 + 5 = 165 minutes, and row 100 about two weeks.
    const created_at = new Date(latest - (at ** 1.5 * 20 + 5) * 60_000).toISOString()
    return {
      ...story,
      user,
      sender:
        center === 'SAE501'
          ? '새솔 미술학원'
          : center === 'B2'
            ? '소리샘 음악학원'
            : center
              ? '한빛 태권도'
              : '',
      created_at,
      read_at: at < 7 ? null : created_at,
      data: { center_code: center, ...data },
    }
  })
}

/** Notifications of accounts, of every centre that they belong to. */
export const inbox = table<InboxRow>('inbox', (make) =>
  [
    ...received(make, 1, FOR_STAFF, 9, ['A1', 'B2']),
    ...received(make, 2, FOR_STAFF, 3, ['A1']),
    ...received(make, 5, FOR_GUARDIANS, 200, ['SAE501', 'A1']),
    ...received(make, 6, FOR_STAFF, 6, ['SAE501']),
    ...received(make, 7, [WELCOME], 1, ['']),
  ].map((row, at) => ({ ...row, id: at + 1 })),
)
