import { expect, it } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { readRefusal } from './refusal'

const answer = (data: unknown, status = 400) => ({ response: { status, data } })

it.each<[string, unknown, string, object?]>([
  ['the client’s own sentence', new ClientError('사진이 너무 큽니다.'), '사진이 너무 큽니다.'],
  ['the server’s sentence', answer({ detail: '이미 등록된 회원입니다.' }), '이미 등록된 회원입니다.'],
  ['a bare sentence', answer('이미 등록된 회원입니다.'), '이미 등록된 회원입니다.'],
  [
    'a sentence beside fields',
    answer({ tel: ['번호 확인'], error: '저장 불가' }),
    '저장 불가',
    { tel: '번호 확인' },
  ],
  [
    'fields alone',
    answer({ tel: ['번호 확인'], name: ['필수', '20자 이하'] }),
    '번호 확인 필수 20자 이하',
    { tel: '번호 확인', name: '필수 20자 이하' },
  ],
  ['all of several sentences', answer({ detail: ['이름 필수', '번호 확인'] }), '이름 필수 번호 확인'],
  ['no answer', new Error('Network Error'), '실패'],
  ['a code', answer({ detail: 'staff_permissions_required' }), '실패'],
  ['a code alone', answer({ code: 'plan_limit_reached' }), '실패'],
  ['what a status is called', answer({ detail: 'Bad Request' }), '실패'],
  [
    'words beside a code',
    answer({ code: 'plan_limit_reached', detail: '최대 30명입니다.' }),
    '최대 30명입니다.',
  ],
  ['a proxy’s words', answer('Bad Gateway', 502), '실패'],
  ['a broken server’s words', answer({ name: ['KeyError'] }, 500), '실패'],
  ['markup in a field', answer({ name: ['<b>이름</b>'], tel: ['번호 확인'] }), '실패'],
])('returns the messages of a refusal with %s', async (_case, error, text, fields = {}) => {
  expect(await readRefusal(error, '실패')).toEqual({ text, fields })
})

it('names the fields for screens that show no message at them', async () => {
  const error = answer({ name: ['필수', '20자 이하'], code: ['확인 필요'], age: 7 })
  expect((await readRefusal(error, '실패', { name: '이름' })).text).toBe(
    '이름: 필수, 20자 이하 / code: 확인 필요',
  )
})
