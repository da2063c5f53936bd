/*
 * Mounts the member history component at a page address against a local server, then drives it by
 * pressing buttons and waiting for visible texts. The tests cover the page before a member is
 * chosen, the path from adding a grade to the detail page of an exam, and navigation that a router
 * guard refuses. The chosen member comes from the `member` query of the address, and the tests
 * expect it to be carried along to the next page.
 */
import { expect, it } from 'vitest'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, press, says } from '../../../../tests/page'
import { gradeManagementApi as api } from '../api'
import MemberHistory from './MemberHistory.vue'

const server = useLocalServer()
const ADDRESS = '/center/A1/extensions/grade-management?tab=members'
const open = async (address: string) => {
  await server.signIn()
  const opened = await mountApp(MemberHistory, { code: 'A1', settings: await api.settings('A1') }, address)
  await settled()
  return opened
}
const dialog = () => document.querySelector<HTMLElement>('[role="dialog"]')!

it('loads nothing before a member is chosen', async () => {
  await open(ADDRESS)
  await says('회원을 선택해 주세요.')
  expect(document.querySelector('table')).toBeNull()
})

it('compares one member’s grades with the previous exam, and adds the member to an open exam', async () => {
  const { router } = await open(`${ADDRESS}&member=12`)
  await says('영어 주간시험 4회')
  await says('과목별 성적 변화')
  expect(document.body.textContent).toContain('영어: -3점')

  await press('성적 등록')
  await says('정하린 성적 추가')
  await settled()
  // Nothing can be submitted until an exam has been chosen in the dialog.
  expect(button('선택한 시험에 입력', dialog()).disabled).toBe(true)
  await press('1월 반 편성 시험', dialog())
  await says('선택한 시험')
  // A colleague changes the exam meanwhile, so the user must choose again.
  server.world.faults.push({ route: 'POST /grade-management/exams/{id}/entries/', status: 409 })
  await press('선택한 시험에 입력', dialog())
  await says('시험을 다시 검색해 주세요.')
  await settled()
  // The 409 has discarded the earlier choice, so the same exam must be pressed again before the
  // second attempt.
  expect(button('선택한 시험에 입력', dialog()).disabled).toBe(true)
  await press('1월 반 편성 시험', dialog())
  await press('선택한 시험에 입력', dialog())
  await settled()
  expect(router.currentRoute.value).toMatchObject({
    name: 'GradeDetail',
    params: { examId: '10' },
    query: { member: '12' },
  })
})

it('offers to retry a refused navigation, and never retries automatically', async () => {
  const { router } = await open(`${ADDRESS}&member=12`)
  // A guard that returns false cancels the navigation. `beforeEach` returns the function that
  // removes the guard again, which is why `gate()` opens the way below.
  const gate = router.beforeEach(() => false)
  await press('영어 주간시험 4회')
  await press('시험에서 보기')
  await says('화면으로 이동하지 못했습니다. 다시 시도해 주세요.')
  gate()
  await press('영어 주간시험 3회')
  await press('닫기', dialog())
  await settled()
  // The guard is gone by now, so a delayed automatic retry would have changed this route name.
  expect(router.currentRoute.value.name).toBe('GradeManagement')

  const secondGate = router.beforeEach(() => false)
  await press('성적 등록')
  await press('새 시험 등록')
  await says('화면으로 이동하지 못했습니다. 다시 이동해 주세요.')
  secondGate()
  await press('성적 입력으로 이동')
  await settled()
  expect(router.currentRoute.value).toMatchObject({ name: 'GradeCreate', query: { member: '12' } })
})
