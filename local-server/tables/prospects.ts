/*
 * Builds fourteen sample prospects with a mix of filled and empty fields.
 */
import type { Prospect } from '../../src/api/prospects'
import { table } from '../core/store'

/**
 * Remainders of the row number decide what is left out: row 12 has no birth date, note or school,
 * but has a phone number, an email and a memo.
 */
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
