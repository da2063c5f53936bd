import type { SupportAnswer } from '../../src/api/support'
import type { Subsystem } from '../core/server'
import { supportInquiries } from '../tables/support'

/** Answers of the help service, chosen by words in the question. */
const ANSWERS: [RegExp, SupportAnswer][] = [
  [
    /출석|하원|출결/,
    {
      answer:
        '수업 목록에서 ‘출결’을 누르고 이름 옆의 ‘출석’을 누르세요.\n수업이 끝나면 같은 화면에서 하원을 처리합니다.',
      sources: [{ id: 'core-attendance' }, { id: 'core-self-attendance' }],
    },
  ],
  [
    /등록/,
    {
      answer: '수업을 먼저 등록한 다음, 등록 화면에서 그 수업을 선택하세요.',
      // The last article doesn't exist in this client.
      sources: [{ id: 'core-members' }, { id: 'core-start' }, { id: 'core-newer-than-this' }],
    },
  ],
]
/** Replaces the script of Cloudflare's bot check. Everybody passes. */
const TURNSTILE = `
const places = new Map()
window.turnstile = {
  render(place, { callback }) {
    const box = Object.assign(document.createElement('div'), { textContent: '✓ 사람인지 확인했습니다' })
    box.style = 'border: 1px solid #ccc; padding: 1rem; font-size: 14px'
    place.append(box)
    const id = 'check-' + (places.size + 1)
    places.set(id, box)
    setTimeout(() => places.has(id) && callback('local-token-' + id))
    return id
  },
  remove(id) { places.get(id)?.remove(); places.delete(id) },
  reset() {},
}
`

export default ((on) => {
  on('POST /common/support/answer/', ({ body }) => {
    const found = ANSWERS.find(([word]) => word.test(body.question))
    return found?.[1] ?? { answer: '도움말에서 찾지 못했습니다. 1:1 문의로 알려 주세요.', sources: [] }
  })
  on(
    'POST /common/support/inquiry/',
    ({ world, body }) => {
      world.rows(supportInquiries).add(body)
      return { detail: '문의가 접수되었습니다. 입력하신 이메일로 답변해 드립니다.' }
    },
    { open: true },
  )
  on(
    'GET /turnstile/api.js',
    () => new Response(TURNSTILE, { headers: { 'Content-Type': 'text/javascript' } }),
    { open: true },
  )
}) satisfies Subsystem
