import { expect, it } from 'vitest'
import { payssamLabel, pointFigures } from './pointFigures'
import { birthdayPeople } from './people'

it('uses the first field with a value for each figure', () => {
  expect(pointFigures({ balance: '', remain_balance: '120', smsCount: 0, sms_count: null })).toEqual({
    popbillLinked: true,
    balance: 120,
    smsCount: 0,
    kakaoCount: 0,
  })
  expect(pointFigures({ balance: '많음', is_popbill_linked: false })).toMatchObject({
    popbillLinked: false,
    balance: 0,
  })
})

it.each([
  [undefined, '연동 서비스 준비 중'],
  [{ available: false, enabled: true, review_status: 'O' }, '연동 서비스 준비 중'],
  [{ available: true, enabled: false, review_status: 'O' }, '연동 해제'],
  [{ available: true, enabled: true, review_status: 'W' }, '신청 중'],
  [{ available: true, enabled: true, review_status: '?' }, '연동 확인 필요'],
])('%o reads %s', (connection, label) => expect(payssamLabel(connection as never)).toBe(label))

it('sorts members and employees by birthday', () => {
  const people = birthdayPeople({
    birthday_members: [
      { id: 1, name: '나', birth: '2015-03-09' },
      null,
      { member_id: 7, name: '가', birth: '2015-03-09' },
    ],
    birthday_staff: [{ id: 1, name: '다', birth: '1990-03-02' }],
  } as never)
  expect(people.map(({ id, person_type }) => `${person_type} ${id}`)).toEqual([
    'staff 1',
    'member 7',
    'member 1',
  ])
})
