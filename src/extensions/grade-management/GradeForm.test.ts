import { expect, it, vi } from 'vitest'
import { gradeEntries, gradeExams } from '../../../local-server/tables/grades'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, choose, field, fill, press, says } from '../../../tests/page'
import { copyOf } from '@/utils/copyOf'
import GradeForm from './GradeForm.vue'

const server = useLocalServer()
const exams = () => server.world.rows(gradeExams, 'A1')
async function open(path: string, account = 'owner') {
  await server.signIn(account)
  server.world.rows(gradeEntries, 'A1')
  const opened = await mountApp(GradeForm, {}, `/center/A1/extensions/grade-management/${path}`)
  await settled()
  return opened
}

it('creates one exam for a member, even if the first request gets no response', async () => {
  const { router } = await open('new?member=12')
  const before = exams().rows.length
  await vi.waitFor(() => expect(button('등록하고 입력').disabled).toBe(false))
  await fill('시험명', '9월 2주 영어 단어시험')
  await fill('만점', '0')
  await press('등록하고 입력')
  await says('필수 항목입니다.')
  await says('0.01부터 100000까지 0.01 단위로 입력해 주세요.')
  await fill('과목명', '영어 회화')
  await fill('만점', '12.50')
  server.world.faults.push({ route: 'POST /grade-management/exams/', lost: true })
  await press('등록하고 입력')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('등록하고 입력')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('GradeDetail'))
  const made = exams().rows.slice(before)
  expect(made).toMatchObject([
    { title: '9월 2주 영어 단어시험', subjects: [{ name: '영어 회화', max: '12.50' }] },
  ])
  const members = server.world.rows(gradeEntries, 'A1').rows.filter(({ exam }) => exam === made[0]!.id)
  expect(members).toMatchObject([{ member_id: 12 }])
})

it('saves later edits in the exam that a request without a response has created, and locks its members', async () => {
  const { router } = await open('new?member=12')
  const before = exams().rows.length
  await vi.waitFor(() => expect(button('등록하고 입력').disabled).toBe(false))
  await fill('시험명', '9월 단어시험')
  await fill('과목명', '영어')
  server.world.faults.push({ route: 'POST /grade-management/exams/', lost: true })
  await press('등록하고 입력')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  expect(field('회원 검색').closest('[inert]')).not.toBeNull()
  await fill('과목명', '영어 회화')
  await press('등록하고 입력')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('GradeDetail'))
  expect(exams().rows.slice(before)).toMatchObject([
    { title: '9월 단어시험', subjects: [{ name: '영어 회화' }] },
  ])
})

it('preselects the lesson on screen and its members, without counting them as edits', async () => {
  const { router } = await open('new?lesson_context=2&member=12')
  await vi.waitFor(() => expect(button('등록하고 입력').disabled).toBe(false))
  await router.push('/center/A1/extensions/grade-management')
  expect(router.currentRoute.value.name).toBe('GradeManagement')
})

it('sends the current grade names, each with the minimum at its position', async () => {
  await open('1/edit')
  await fill(field('등급', document.querySelector('[aria-label="과목 1"]')!), '수, 우, 미')
  await press('저장')
  await vi.waitFor(() => expect(exams().get(1).revision).toBe(2))
  expect(exams().get(1).subjects[0]!.bands).toEqual([
    { grade: '수', min: '90' },
    { grade: '우', min: '70' },
    { grade: '미', min: '0' },
  ])
})

it.each([
  [1, '학교 시험', '학원 시험'],
  [2, '학원 시험', '학교 시험'],
])('keeps the subjects of exam %i if its kind is changed to %s and back', async (id, wrong, right) => {
  await open(`${id}/edit`)
  const { subjects } = copyOf(exams().get(id))
  await choose(field('시험 유형'), wrong)
  await choose(field('시험 유형'), right)
  await press('저장')
  await vi.waitFor(() => expect(exams().get(id).revision).toBe(2))
  expect(exams().get(id).subjects).toEqual(subjects)
})

it('saves reverted or later input after a request without a response', async () => {
  const { router } = await open('1/edit')
  const { title } = exams().get(1)
  await fill('시험명', '내 시험')
  server.world.faults.push({ route: 'PATCH /grade-management/exams/{id}/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('시험명', title)
  await fill('변경 사유', '제목 정정')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('GradeDetail'))
  expect(exams().get(1)).toMatchObject({ title, revision: 3 })
})

it('adds a new subject once, even if it was renamed after a request without a response or a colleague has added it', async () => {
  await open('1/edit')
  const last = () => [...document.querySelectorAll('section[aria-label^="과목 "]')].at(-1)!
  const subjects = () =>
    exams()
      .get(1)
      .subjects.map(({ id, name }) => `${id} ${name}`)
  const before = subjects()
  await press('과목 추가')
  await fill(field('과목명', last()), '과학')
  server.world.faults.push({ route: 'PATCH /grade-management/exams/{id}/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  const [known] = subjects().slice(before.length)
  await fill(field('과목명', last()), '과학 탐구')
  exams().change(1, { date: '2026-01-02' })
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await press('저장')
  await vi.waitFor(() => expect(exams().get(1).subjects.at(-1)!.name).toBe('과학 탐구'))
  expect(subjects()).toEqual([...before, `${known!.split(' ')[0]} 과학 탐구`])
})

it('keeps a minimum that a colleague has corrected when another one is edited here', async () => {
  const { subjects } = exams().get(1)
  const at = subjects.findIndex(({ bands }) => bands.length > 2)
  const bandsOf = () => exams().get(1).subjects[at]!.bands
  const [first, second, ...others] = bandsOf()
  const { router } = await open('1/edit')
  await fill(
    field(`${second!.grade} 최소 점수`, document.querySelector(`section[aria-label="과목 ${at + 1}"]`)!),
    '71',
  )
  const bands = [{ ...first!, min: '91' }, second!, ...others]
  exams().change(1, { subjects: subjects.map((one, place) => (place === at ? { ...one, bands } : one)) })
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await press('저장')
  await vi.waitFor(() => expect(bandsOf()[1]!.min).toBe('71'))
  expect(bandsOf()[0]!.min).toBe('91')
  await vi.waitFor(() => expect(router.currentRoute.value.query.bands).toBe('changed'))
})

it('merges local edits into the exam that a colleague saved first, then saves both', async () => {
  await open('1/edit')
  await fill('시험명', '내 시험')
  await fill('변경 사유', '제목 정정')
  const { subjects, options } = exams().get(1)
  exams().change(1, {
    title: '동료의 시험',
    date: '2026-01-02',
    options: { ...options, total: false },
    subjects: subjects.slice(0, 2),
    lesson_ids: [2],
  })
  await press('저장')
  await says('입력은 유지했습니다. 최신 시험 정보를 확인한 뒤 저장해 주세요.')
  server.world.faults.push({
    route: 'GET /grade-management/exams/{id}/',
    status: 403,
    body: { detail: '조회 권한이 없습니다.' },
  })
  await press('최신 정보 확인하고 내 입력 유지')
  await says('조회 권한이 없습니다.')
  await press('최신 정보 확인하고 내 입력 유지')
  await says('최신 정보를 반영했습니다. 입력 내용을 확인한 뒤 저장해 주세요.')
  expect([field('시험명').value, field('변경 사유').value]).toEqual(['내 시험', '제목 정정'])
  await press('저장')
  await vi.waitFor(() => expect(exams().get(1).revision).toBe(3))
  expect(exams().get(1)).toMatchObject({
    title: '내 시험',
    date: '2026-01-02',
    options: { total: false, ranking: true },
    subjects: [{ name: '영어' }, { name: '수학' }],
    lesson_ids: [2],
  })
})

it.each([
  ['3/edit', '연결된 원본 시험에서 수정해 주세요.'],
  ['4/edit', '입력 중인 시험만 수정할 수 있습니다.'],
])('shows no form for %s: %s', async (path, reason) => {
  await open(path)
  await says(reason)
  expect(buttons('저장')).toEqual([])
})
