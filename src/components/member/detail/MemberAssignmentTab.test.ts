import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { submissions } from '../../../../local-server/tables/assignments'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, press } from '../../../../tests/page'
import MemberAssignmentTab from './MemberAssignmentTab.vue'

const server = useLocalServer()
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const shows = (wanted: string) => vi.waitFor(() => expect(text()).toContain(wanted))
const row = (title: string) =>
  [...document.querySelectorAll('tbody tr')].find((one) => one.textContent!.includes(title))!
const actions = (title: string) =>
  [...row(title).querySelectorAll('[data-cell=actions] button')].map((one) => one.textContent!.trim())

async function open(account = 'owner') {
  await server.signIn(account)
  const props = reactive({ memberId: '2', memberName: '한하은' })
  await mountApp(MemberAssignmentTab, props, '/center/A1/member/2')
  await shows('품새 영상 올리기')
  return props
}

it.each([
  ['owner', ['수정', '삭제'], ['제출']],
  ['member', ['수정'], ['제출']],
  ['driver', [], []],
])('shows %s only the permitted actions', async (account, withSubmission, without) => {
  await open(account)
  await vi.waitFor(() =>
    expect([actions('품새 영상 올리기'), actions('겨루기 규칙')]).toEqual([withSubmission, without]),
  )
})

it('shows a submission in full, and loads the list again after a submission without a response', async () => {
  await open()
  button('제출 내용 보기', row('기본 동작')).click()
  await vi.waitFor(() => expect(document.body.textContent).toContain('월: 앞차기 30번\n수: 돌려차기 20번'))
  button('닫기').click()
  button('제출', row('겨루기 규칙')).click()
  await shows('제출 대상: 한하은')
  const comment = document.querySelector('textarea')!
  comment.value = '규칙을 읽었습니다.'
  comment.dispatchEvent(new Event('input', { bubbles: true }))
  server.world.faults = [{ route: 'POST /lesson/{lesson}/assignment/{assignment}/submit/', lost: true }]
  document.querySelector<HTMLElement>('[role=dialog] [type=submit]')!.click()
  await shows('이미 제출되었을 수 있으니 목록에서 확인해 주세요.')
  button('취소').click()
  await shows('저장하지 않고 나갈까요?')
  button('나가기').click()
  await vi.waitFor(() => expect(row('겨루기 규칙').textContent).toContain('규칙을 읽었습니다.'))
})

it('deletes a submission once, and shows the reason of a refusal', async () => {
  await open()
  const route = 'DELETE /lesson/assignment/submission/{id}/'
  server.world.faults = [{ route, status: 400, body: { google_error: '드라이브 파일을 지우지 못했습니다.' } }]
  await press('삭제', row('품새 영상'))
  await press('삭제')
  await shows('드라이브 파일을 지우지 못했습니다.')
  expect(actions('품새 영상')).toEqual(['수정', '삭제'])

  await press('삭제', row('품새 영상'))
  await press('삭제')
  await vi.waitFor(() => expect(actions('품새 영상')).toEqual(['제출']))
  expect(server.world.rows(submissions, 'A1').rows.some(({ id }) => id === 3)).toBe(false)
})

it('opens only files with a web address', async () => {
  server.world.rows(submissions, 'A1').get(3).file_url = 'javascript:alert(1)'
  await open()
  expect(row('품새 영상').querySelector('a')).toBeNull()
})
