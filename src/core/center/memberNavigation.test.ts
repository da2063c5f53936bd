import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useLocalServer } from '../../../tests/localServer'
import { apiClient } from '../apiClient'
import { sendEvent } from '../events'
import { useUserStore } from '../session/userStore'
import { useMemberNavigation } from './memberNavigation'

const server = useLocalServer()
const answer = {
  can_apply_lessons: false,
  has_lesson_applications: true,
  can_reserve_lessons: true,
  has_lesson_reservations: false,
  can_view_assignments: true,
}

async function setUp(center = 'A1') {
  await server.signIn('member')
  let data: object = answer
  let asked = 0
  apiClient.defaults.adapter = async (config) => {
    asked++
    return { data, status: 200, statusText: '', headers: {}, config }
  }
  const scope = effectScope()
  const navigation = scope.run(() => useMemberNavigation(center))!
  await flushPromises()
  return { navigation, scope, asked: () => asked, answerWith: (next: object) => (data = next) }
}

it('loads once in 30 seconds, and again when the lessons of this centre have changed', async () => {
  const { navigation, scope, asked, answerWith } = await setUp()
  expect([navigation.showLessons.value, navigation.lessonLabel.value]).toEqual([true, '신청 내역'])
  window.dispatchEvent(new Event('focus'))
  sendEvent('member-navigation-changed', { code: 'B2' })
  await flushPromises()
  expect(asked()).toBe(1)
  answerWith({ ...answer, can_apply_lessons: true })
  sendEvent('member-navigation-changed')
  await flushPromises()
  expect([asked(), navigation.lessonLabel.value]).toEqual([2, '수업 신청'])
  scope.stop()
})

it('doesn’t load again when the account’s record arrives late', async () => {
  const { scope, asked } = await setUp()
  const user = useUserStore()
  for (const record of [null, user.userInfo]) {
    user.setUserInfo(record)
    await flushPromises()
  }
  expect(asked()).toBe(1)
  scope.stop()
})

it('offers nothing after an incomplete response, and loads again at the next occasion', async () => {
  const { navigation, scope, asked, answerWith } = await setUp()
  const { can_view_assignments: _missing, ...incomplete } = answer
  answerWith(incomplete)
  await navigation.refresh({ force: true })
  expect([navigation.showLessons.value, navigation.showAssignments.value]).toEqual([false, false])
  answerWith(answer)
  await navigation.refresh()
  expect([asked(), navigation.showAssignments.value]).toEqual([3, true])
  scope.stop()
})

it.each([true, false])('remembers after a failed load whether there are reservations: %s', async (has) => {
  const { navigation, scope, answerWith } = await setUp()
  for (const next of [{ ...answer, can_reserve_lessons: has }, {}]) {
    answerWith(next)
    await navigation.refresh({ force: true })
    expect(navigation.mayHaveReservations.value).toBe(has)
  }
  scope.stop()
})
