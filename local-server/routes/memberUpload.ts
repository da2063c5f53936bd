import { readTable } from '../../src/utils/workbook/readTable'
import type { Subsystem } from '../core/server'
import { members } from '../tables/members'

const COLUMNS: Record<string, string> = {
  이름: 'name',
  전화번호: 'tel',
  생년월일: 'birth',
  가입일: 'start_day',
  이용종료일: 'end_day',
  '추가 전화번호': 'sub_tel',
  이메일: 'email',
  성별: 'gender',
  '학교/직장': 'school',
  주소: 'address',
}

const routes: Subsystem = (on) =>
  on('POST /member/bulk-upload/', async (call) => {
    const [head = [], ...rows] = readTable(new Uint8Array(await (call.body.file as File).arrayBuffer())) ?? []
    const headers = head.map((cell) => cell?.text.trim() ?? '')
    const answer = { created: [] as number[], updated: [] as number[], errors: [] as object[] }
    const table = call.rows(members)
    for (const [index, row] of rows.entries()) {
      const text = (header: string) => row[headers.indexOf(header)]?.text.trim() ?? ''
      const number = text('회원번호')
      if (!/^\d+$/.test(number) || !text('이름')) {
        answer.errors.push({ row: index + 2, reason: '회원번호는 숫자로 입력해 주세요.' })
        continue
      }
      const values = Object.fromEntries(
        Object.entries(COLUMNS)
          .filter(([header]) => text(header))
          .map(([header, field]) => [field, text(header)]),
      )
      const known = table.rows.find((member) => String(member.member_id) === number)
      if (known) answer.updated.push(table.change(known.id, values).id)
      else {
        const defaults = { status: '이용중', tags: [], lesson_schedules: [], member_id: number }
        answer.created.push(table.add({ ...defaults, ...values } as never).id)
      }
    }
    return answer
  })
export default routes
