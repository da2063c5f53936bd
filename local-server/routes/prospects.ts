import type { Prospect } from '../../src/api/prospects'
import { resource } from '../core/kinds'
import type { Subsystem } from '../core/server'
import { table } from '../core/store'

export const prospects = table<Prospect>('prospects', (make) =>
  make.list(14, (id) => ({
    id,
    name: make.name(),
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

const routes: Subsystem = (on) => {
  const rules = { name: { required: true, max: 20 } }
  resource(on, '/member/prospect/', prospects, { only: ['read', 'create', 'change', 'remove'], rules })
  on('GET /member/prospect/', (call) => call.rows(prospects).rows)
  on('PUT /member/prospect/{id}/', (call) => call.rows(prospects).change(call.id, call.body))
  on('POST /member/prospect/bulk/', (call) => {
    const { ids, action, status } = call.body
    for (const id of ids)
      if (action === 'delete') call.rows(prospects).remove(id)
      else call.rows(prospects).change(id, { status })
    return { count: ids.length }
  })
}
export default routes
