import { expect, test } from 'vitest'
import type { Member } from '@/api/members'
import type { Prospect } from '@/api/prospects'
import { blankMember, memberPayload, memberValues, prospectValues } from './memberFormState'

const form = { ...blankMember(), name: '윤새별', start_day: null, tags: ['2'] }
const entries = (options: Partial<Parameters<typeof memberPayload>[0]>) =>
  Object.fromEntries(memberPayload({ form, schedules: [], isUpdate: false, ...options }))

test('a new member sends what is filled in, an update also what was emptied', () => {
  const filled = { name: '윤새별', tags: '["2"]', status: '이용중', lesson_schedules: '[]' }
  expect(entries({ origin: { prospect_id: 3 } })).toEqual({ prospect_id: '3', ...filled })
  const origin = { form_request_id: 'a', form_request_revision: 0 }
  expect(entries({ origin })).toMatchObject({ form_request_id: 'a', form_request_revision: '0' })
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
    // Unedited values are sent back unchanged.
    tel: '01012345678',
    payment_alert_type: '',
    tags: ['1', '2', '3'],
    email: '',
  })
})

test('a new member keeps all notes of the prospect', () => {
  const noted = (note: string, memo: string) =>
    prospectValues({ name: '윤새별', note, memo } as Prospect).additional_info
  expect([noted('형제 할인', '땅콩 알레르기'), noted('', ' 땅콩 알레르기 '), noted('같음', '같음')]).toEqual([
    '땅콩 알레르기\n형제 할인',
    '땅콩 알레르기',
    '같음',
  ])
})
