import { expect, test } from 'vitest'
import type { Member } from '@/api/members'
import { blankMember, memberPayload, memberValues } from './memberFormState'

const form = { ...blankMember(), name: '윤새별', start_day: null, tags: ['2'] }
const entries = (options: Partial<Parameters<typeof memberPayload>[0]>) =>
  Object.fromEntries(memberPayload({ form, schedules: [], isUpdate: false, ...options }))

test('a new member sends what is filled in, an update also what was emptied', () => {
  const filled = { name: '윤새별', tags: '["2"]', status: '이용중', lesson_schedules: '[]' }
  expect(entries({ origin: { prospect_id: 3 } })).toEqual({ prospect_id: '3', ...filled })
  const update = entries({ isUpdate: true, origin: { prospect_id: 3 }, photo: { delete_photo: '1' } })
  expect(update).toMatchObject({
    ...filled,
    email: '',
    start_day: '',
    payment_alert_type: '',
    delete_photo: '1',
  })
  expect(Object.keys(update)).not.toEqual(expect.arrayContaining(['member_id']))
  expect(update).not.toHaveProperty('prospect_id')
  expect(update).not.toHaveProperty('photo_url')
})

test('a record is read whatever form its values have', () => {
  const record = {
    id: 7,
    member_id: 1007,
    name: '윤새별',
    tel: '01012345678',
    payment_alert_type: null,
    tags: [1, ' 2 ', { id: 3, name: '선수반' }, null, ''],
  } as unknown as Member
  expect(memberValues(record)).toMatchObject({
    member_id: '1007',
    tel: '010-1234-5678',
    payment_alert_type: '',
    tags: ['1', '2', '3'],
    email: '',
  })
})
