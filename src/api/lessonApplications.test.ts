import { beforeEach, expect, test, vi } from 'vitest'
import { useLocalServer } from '../../tests/localServer'
import { registrationStateLabel } from './lessonApplicationHelpers'
import { lessonApplications } from './lessonApplications'
import type { Lesson } from './lessons'

const server = useLocalServer()
beforeEach(() => server.signIn())

const DAY = 86_400_000
test.each<[Partial<Lesson>, string]>([
  [{ state: 'cancelled', registration_enabled: false }, '수업 취소'],
  [{ state: 'published', registration_enabled: false }, '신청받지 않음'],
  [{ state: 'published', registration_open: true }, '접수 중'],
  [{ state: 'published', opens_at: new Date(Date.now() + DAY).toISOString() }, '접수 예정'],
  [{ state: 'published', opens_at: new Date(Date.now() - DAY).toISOString() }, '접수 마감'],
  [{ state: 'draft', registration_enabled: true }, '임시 저장'],
])('shows the sign-up state of %o as "%s"', (lesson, label) => {
  expect(registrationStateLabel(lesson)).toBe(label)
})

test('tells the members’ menu of each successful change before the caller continues', async () => {
  const changed = vi.fn()
  window.addEventListener('member-navigation-changed', changed)
  await lessonApplications.state('A1', 7, 'closed')
  expect(changed.mock.calls.map(([{ detail }]) => detail)).toEqual([{ code: 'A1' }])

  server.world.faults = [{ route: 'POST /lesson/{id}/applications/state/', status: 500 }]
  await expect(lessonApplications.state('A1', 7, 'published')).rejects.toThrow()
  expect(changed).toHaveBeenCalledTimes(1)
  window.removeEventListener('member-navigation-changed', changed)
})
