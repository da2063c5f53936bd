import { beforeEach, expect, test, vi } from 'vitest'
import { useLocalServer } from '../../tests/localServer'
import { registrationStateLabel } from './lessonApplicationHelpers'
import { lessonApplications, lessonErrorMessage } from './lessonApplications'
import type { Lesson } from './lessons'

const server = useLocalServer()
beforeEach(() => server.signIn())

test.each<[string, unknown, string]>([
  ['the first message of a field', { title: ['수업명을 확인해 주세요.', '더'] }, '수업명을 확인해 주세요.'],
  ['what comes after an empty text', { detail: '', code: 7, more: [{ text: '안 됩니다.' }] }, '안 됩니다.'],
  ['a list', [null, '', '첫 문장'], '첫 문장'],
  ['nothing to say', { code: 3, ok: false }, '다시 시도해 주세요.'],
  ['a page', '<html>Bad gateway</html>', '다시 시도해 주세요.'],
  ['a file', new Blob(['{"detail":"x"}']), '다시 시도해 주세요.'],
])('a refusal with %s', (_name, data, text) => {
  expect(lessonErrorMessage({ response: { data } }, '다시 시도해 주세요.')).toBe(text)
})

const DAY = 86_400_000
test.each<[Partial<Lesson>, string]>([
  [{ state: 'cancelled', registration_enabled: false }, '수업 취소'],
  [{ state: 'published', registration_enabled: false }, '신청받지 않음'],
  [{ state: 'published', registration_open: true }, '접수 중'],
  [{ state: 'published', opens_at: new Date(Date.now() + DAY).toISOString() }, '접수 예정'],
  [{ state: 'published', opens_at: new Date(Date.now() - DAY).toISOString() }, '접수 마감'],
  [{ state: 'draft', registration_enabled: true }, '임시 저장'],
])('the sign-up of %o reads %s', (lesson, label) => {
  expect(registrationStateLabel(lesson)).toBe(label)
})

test('the members’ menu hears of every change before the caller goes on, and of no failed one', async () => {
  const changed = vi.fn()
  window.addEventListener('member-navigation-changed', changed)
  await lessonApplications.state('A1', 7, 'closed')
  expect(changed.mock.calls.map(([{ detail }]) => detail)).toEqual([{ code: 'A1' }])

  server.world.faults = [{ route: 'POST /lesson/{id}/applications/state/', status: 500 }]
  await expect(lessonApplications.state('A1', 7, 'published')).rejects.toThrow()
  expect(changed).toHaveBeenCalledTimes(1)
  window.removeEventListener('member-navigation-changed', changed)
})
