import { beforeAll, expect, it, vi } from 'vitest'
import { gradeEntries, gradeSubjects } from '../../../local-server/tables/grades'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import GradeList from './GradeList.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
const catalogue = () => server.world.rows(gradeSubjects, 'A1')
async function open(query = '', account = 'owner') {
  await server.signIn(account)
  server.world.rows(gradeEntries, 'A1')
  const opened = await mountApp(GradeList, {}, `/center/A1/extensions/grade-management${query}`)
  await vi.waitFor(() => expect(buttons('회원별 성적')).toHaveLength(1))
  await settled()
  return opened
}
const name = (at: number) => document.querySelector<HTMLInputElement>(`[aria-label="과목명 ${at}"]`)!
const save = (at: number) => press('저장', name(at).closest('form')!)

it('opens an exam from the list, and shows its progress', async () => {
  const { router } = await open()
  await says('총 26개')
  await says('확정 4/87명 미입력 83명')
  await press('12월 학력 평가')
  expect(router.currentRoute.value).toMatchObject({ name: 'GradeDetail', params: { examId: '1' } })
})

it('keeps the tab and the lesson in the address', async () => {
  const { router } = await open('?member=12&lesson_context=2')
  expect(buttons('시험 등록')).toEqual([])
  await press('시험 내역')
  await says('총 26개')
  expect(router.currentRoute.value.query).toEqual({ lesson_context: '2' })
  await press('회원별 성적')
  expect(router.currentRoute.value.query).toEqual({ lesson_context: '2', tab: 'members' })
})

it('renames a subject to the latest input after a request without a response', async () => {
  await open()
  await press('성적 관리 설정')
  await says('과목 이름을 바꾸거나 보관해도')
  await fill(name(1), '영어 회')
  server.world.faults.push({ route: 'PATCH /grade-management/subjects/{id}/', lost: true })
  await save(1)
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill(name(1), '영어 회화')
  await save(1)
  await says('과목을 저장했습니다.')
  expect(catalogue().rows[0]!.name).toBe('영어 회화')
})

it('renames one subject, keeps the input for another, and asks before discarding it', async () => {
  await open()
  await press('성적 관리 설정')
  await says('과목 이름을 바꾸거나 보관해도')
  await fill(name(1), '영어 회화')
  await fill(name(2), '기하')
  await save(1)
  await says('과목을 저장했습니다.')
  expect(catalogue().rows.map((subject) => subject.name)).toEqual([
    '영어 회화',
    '수학',
    '국어',
    '과학',
    '한문',
  ])
  expect(name(2).value).toBe('기하')
  catalogue().change(2, { name: '동료의 수학' })
  await save(2)
  await says('다른 곳에서 정보가 변경되었습니다.')
  expect(name(2).value).toBe('기하')
  await press('닫기')
  await press('나가기')
  await settled()
  await press('성적 관리 설정')
  await vi.waitFor(() => expect(name(2).value).toBe('동료의 수학'))
})

it('offers the catalogue to administrators only', async () => {
  await open('', 'teacher')
  expect(buttons('성적 관리 설정')).toEqual([])
  expect(button('시험 등록')).toBeTruthy()
})
