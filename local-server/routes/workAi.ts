import type { WorkAiAnswer } from '../../src/api/workAi'
import { formatPhoneNumber } from '../../src/utils/phone'
import type { Call, Subsystem } from '../core/server'
import { members } from '../tables/members'

const MOST_ROWS = 50
const place = (call: Call, path: string) => `/center/${call.center}/${path}`

/**
 * Answers by the words that a request contains. The first match counts; any other request searches for
 * members.
 */
const ANSWERS: [words: RegExp, answer: (call: Call) => WorkAiAnswer][] = [
  [
    /등록해/,
    (call) => ({
      kind: 'form',
      title: '회원 등록',
      message: '이해한 내용을 등록 화면에 옮겨 드립니다.',
      details: [{ label: '이름', value: nameIn(call) }],
      member_draft: { name: nameIn(call) },
    }),
  ],
  [
    /지각/,
    (call) => ({
      kind: 'choice',
      title: '어느 회원인가요?',
      message: '이름이 비슷한 회원이 여러 명 있습니다.',
      choices: call
        .rows(members)
        .rows.slice(0, 3)
        .map(({ id, name, member_id }) => ({ token: `late:${id}`, label: `${name} · ${member_id}` })),
    }),
  ],
  [
    /문자/,
    () => ({
      kind: 'confirmation',
      title: '문자 발송',
      details: [
        { label: '받는 사람', value: '김하늘 010-1234-5678' },
        { label: '내용', value: '수업이 10분 늦게 끝납니다.' },
      ],
      acknowledgement: '받는 사람과 내용을 확인했으며 지금 발송합니다.',
      confirm_label: '확인 후 발송',
      token: 'message',
    }),
  ],
  [
    /메모/,
    () => ({
      kind: 'confirmation',
      title: '회원 메모 추가',
      details: [{ label: '메모', value: '준비물 안내 완료' }],
      token: 'memo',
    }),
  ],
  [
    /어디|어떻게/,
    (call) => ({
      title: '직원 권한',
      message:
        '직원 상세 화면의 권한에서 기능별로 조회와 관리를 정할 수 있습니다.\n저장하면 바로 적용됩니다.',
      sources: [{ id: 'staff-permissions', title: '직원 권한 설정' }],
      url: place(call, 'staff'),
      url_label: '직원 목록 열기',
    }),
  ],
  [/상담/, () => ({ title: '오늘 예정된 상담', total: 0, rows: [] })],
]

/** Results of confirmed tasks, by token. The token itself names the task, so the server needn't store it. */
const OUTCOMES: [token: RegExp, outcome: (call: Call) => WorkAiAnswer][] = [
  [/^late:/, (call) => ({ title: '지각으로 기록했습니다.', url: place(call, 'lesson') })],
  [/^memo$/, (call) => ({ title: '메모를 추가했습니다.', url: place(call, 'member') })],
  [
    /^message$/,
    () => ({
      title: '발송을 접수했습니다.',
      message: '통신사 결과를 기다리고 있습니다.',
      pending: true,
      token: 'message sent',
    }),
  ],
  [
    /^message sent$/,
    (call) => ({ title: '문자를 발송했습니다.', url: place(call, 'notification/reservations') }),
  ],
]

const routes: Subsystem = (on) => {
  on('POST /common/work-ai/', (call) => {
    const { message, choice } = call.body
    if (choice) return confirmationOf(call, choice)
    const [, answer = foundMembers] = ANSWERS.find(([words]) => words.test(message)) ?? []
    return { context: `after: ${message}`, ...answer(call) }
  })
  on('POST /common/work-ai/confirm/', (call) => {
    const [, outcome] = OUTCOMES.find(([token]) => token.test(call.body.token))!
    return outcome(call)
  })
}
export default routes

const nameIn = (call: Call) => /([가-힣]{2,4}) 회원/.exec(call.body.message)?.[1] ?? '김하늘'

function confirmationOf(call: Call, choice: string): WorkAiAnswer {
  const { name } = call.rows(members).get(choice.split(':')[1])
  return {
    kind: 'confirmation',
    title: '오늘 출결 변경',
    details: [
      { label: '회원', value: name },
      { label: '출결', value: '지각' },
    ],
    token: choice,
  }
}

function foundMembers(call: Call): WorkAiAnswer {
  const found = call.rows(members).rows
  return {
    title: '회원 목록',
    total: found.length,
    columns: [
      { key: 'name', label: '이름' },
      { key: 'status', label: '상태' },
      { key: 'tel', label: '전화번호' },
      { key: 'school', label: '학교' },
    ],
    rows: found.slice(0, MOST_ROWS).map(({ id, name, status, tel, school }) => ({
      name,
      status,
      tel: formatPhoneNumber(tel),
      school,
      url: place(call, `member/${id}`),
    })),
    truncated: found.length > MOST_ROWS,
  }
}
