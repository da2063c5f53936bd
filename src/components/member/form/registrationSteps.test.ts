import { expect, test } from 'vitest'
import { nextRegistrationStep, type Registration } from './registrationSteps'

const lesson = { id: 2, title: '초등부' }
const guided = { isGuided: true }
const started = { isGuided: true, isGettingStarted: true }

test.each<[Partial<Registration>, string, string, string]>([
  [{ ...guided, lesson }, '수강 설정', 'LessonMemberSchedule', '수강 설정에서 초등부에 연결할 수 있습니다.'],
  [{ ...started, lesson }, '수강 설정', 'LessonMemberSchedule', '수강 설정에서 초등부에'],
  [{ ...started, lesson, isLessonChosen: true, hasSchedules: true }, '시작 안내', 'Dashboard', '함께 저장'],
  [{ ...started }, '시작 안내', 'Dashboard', '시작 안내에서 다음 작업을'],
  [
    { ...guided, lesson, isLessonChosen: true, hasSchedules: true },
    '수강 설정',
    'LessonMemberSchedule',
    '함께',
  ],
  [{ ...guided }, '수업 목록', 'LessonList', '수업 목록에서 수강 수업을'],
  [{ canManagePayments: true, hasSchedules: true, seesAllMembers: true }, '', 'MemberDetail', '납부 등록을'],
  [{ seesAllMembers: true, hasSchedules: true }, '등록 정보 보기', 'MemberDetail', '등록한 정보를 확인'],
  [{}, '관원 목록', 'MemberList', '정보 수정의 ‘수업 설정’에서'],
])('after a registration with %o: "%s" leads to %s', (known, label, name, words) => {
  const step = nextRegistrationStep({
    center: 'A1',
    member: 88,
    title: '관원',
    hasSchedules: false,
    isLessonChosen: false,
    isGuided: false,
    isGettingStarted: false,
    canManagePayments: false,
    seesAllMembers: false,
    ...known,
  })
  expect(step).toMatchObject({ label, target: { name } })
  expect(step.description).toMatch(/^관원 정보/)
  expect(step.description).toContain(words)
})
