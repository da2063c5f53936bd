import type { Prospect } from '../../src/api/prospects'
import { resource } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import { table } from '../core/store'
import { consultations } from './consultations'

export const prospects = table<Prospect>('prospects', (make) =>
  make.list(14, (id) => ({
    id,
    name: id === 5 ? '알렉산드라 마리아 김 로드리게스' : make.name(),
    gender: make.pick(['남자', '여자', '']),
    birth: id % 4 ? make.day(-make.int(5 * 365, 12 * 365)) : null,
    tel: id % 5 ? make.phone() : '',
    email: id % 3 ? '' : `prospect${id}@example.com`,
    status: make.pick(['신규', '진행중', '보류', '종료']),
    path: make.pick(['홈페이지', '지인 소개', '전단지', '']),
    note: id % 2 ? '가온초 2학년, 형이 다니고 있음' : '',
    memo: id % 3 ? '' : '체험 수업 뒤 다시 연락하기로 함\n평일 저녁 통화 가능',
    school: id % 2 ? '가온초' : '',
  })),
)

const talksWith = (call: Call, id: unknown) =>
  call.rows(consultations).rows.filter(({ prospect }) => String(prospect) === String(id))

/** A prospect becomes a member, who takes over the consultations. */
export function convert(call: Call, id: unknown, member: number) {
  for (const row of talksWith(call, id)) Object.assign(row, { prospect: null, member })
  call.rows(prospects).remove(id)
}

function remove(call: Call, id: unknown) {
  for (const row of talksWith(call, id)) call.rows(consultations).remove(row.id)
  call.rows(prospects).remove(id)
}

const routes: Subsystem = (on) => {
  const rules = { name: { required: true, max: 20 } }
  resource(on, '/member/prospect/', prospects, { only: ['read', 'create', 'change'], rules })
  on('GET /member/prospect/', (call) => call.rows(prospects).rows)
  on('PUT /member/prospect/{id}/', (call) => call.rows(prospects).change(call.id, call.body))
  on('DELETE /member/prospect/{id}/', (call) => remove(call, call.id))
  on('POST /member/prospect/bulk/', (call) => {
    const { ids, action, status } = call.body
    for (const id of ids)
      if (action === 'delete') remove(call, id)
      else call.rows(prospects).change(id, { status })
    return { count: ids.length }
  })
}
export default routes
