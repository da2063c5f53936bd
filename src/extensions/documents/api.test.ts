/*
 * Runs form requests through their whole life against a local server. Staff calls through
 * `formsApi` create, read and revise a request, and recipient calls through `publicFormClient`
 * open and submit it. Both kinds travel through the stubbed `fetch`. The token at the end of
 * `public_path` leads from the staff's record to the recipient's form, and `revision` ties a staff
 * action to the state that was read before it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createMember } from '@/api/members'
import { browserFetch, refused, status } from '../../../local-server/testClient'
import { useLocalServer } from '../../../tests/localServer'
import { formsApi } from './api'
import { publicFormClient } from './publicFormClient'
import type { FormRequest } from './records'

const server = useLocalServer()
beforeEach(async () => {
  vi.stubGlobal('fetch', browserFetch(server))
  await server.signIn()
})
/**
 * Takes the last segment of the path, so `/forms/abc` gives `abc`. The request must have a
 * `public_path`, otherwise this throws.
 */
const tokenOf = ({ public_path }: FormRequest) => public_path!.split('/').at(-1)!
const stroke = [
  { x: 10, y: 10 },
  { x: 90, y: 40 },
]
/**
 * Reads the form before each submission, because the answer must name its version and the ids of
 * its consents. A refused read therefore rejects in the same way as a refused submission.
 */
const handIn = async (token: string, submission_id: string) => {
  const { version, consents } = await publicFormClient.get(token)
  return publicFormClient.submit(token, {
    submission_id,
    version,
    answers: { name: '한새봄', tel: '010-2222-3333' },
    consents: consents!.map(({ id }) => id),
    signer_name: '한겨울',
    signer_relation: '아버지',
    signature: { width: 600, height: 200, strokes: [stroke] },
  })
}
/**
 * The fixed `request_id` makes a second call in the same test return the request that already
 * exists.
 */
const create = () =>
  formsApi.create('A1', {
    template_id: 1,
    recipient_name: '한겨울',
    recipient_phone: '010-2222-3333',
    expires_in_days: 7,
    request_id: 'once',
  })

it('takes an application through a correction to a new member, exactly once', async () => {
  const sent = await create()
  expect((await create()).id).toBe(sent.id)
  const receipt = await handIn(tokenOf(sent), 'first')
  // Repeating a `submission_id` returns the first receipt, while a new id for the same form is
  // refused with 410.
  expect(await handIn(tokenOf(sent), 'first')).toEqual(receipt)
  expect(await status(handIn(tokenOf(sent), 'second'))).toBe(410)

  // This revision is read after the submission. It is current for `revise`, and serves below as
  // the outdated one.
  const seen = await formsApi.detail('A1', sent.id)
  const revised = await formsApi.revise('A1', sent.id, {
    reason: '생일이 없습니다.',
    revision: seen.revision,
  })
  // A revision replaces the link: the old token is unknown from now on, and only the new one opens
  // the form.
  expect(await status(publicFormClient.get(tokenOf(sent)))).toBe(404)
  expect((await publicFormClient.get(tokenOf(revised))).revision_reason).toBe('생일이 없습니다.')
  await handIn(tokenOf(revised), 'third')

  const { fields, revision } = await formsApi.registration('A1', String(sent.id))
  expect(fields.name).toBe('한새봄')
  const register = (of: number) =>
    createMember(
      'A1',
      {
        name: '한새봄',
        status: '이용중',
        tags: [],
        lesson_schedules: [],
        form_request_id: sent.id,
        form_request_revision: of,
      } as never,
      new AbortController().signal,
    )
  // The outdated revision has to be tried before the successful registration. Afterwards a 409
  // could also mean that the member already exists.
  expect(await status(register(seen.revision))).toBe(409)
  const member = await register(revision)
  expect(await status(register(revision))).toBe(409)
  const done = await formsApi.detail('A1', sent.id)
  expect(done).toMatchObject({ status: 'completed', member_id: member!.id })
  // The two are `first` and `third`: neither the repeated nor the refused submission was stored.
  expect(done.submissions).toHaveLength(2)
})

it('names invalid fields, and accepts nothing after the deadline', async () => {
  const sent = await create()
  const wrong = publicFormClient.submit(tokenOf(sent), {
    submission_id: 'x',
    version: 1,
    answers: { name: '', tel: '1' },
    consents: [],
    signer_name: '한',
    signer_relation: '본인',
    signature: null,
  })
  expect(await refused(wrong)).toEqual([
    400,
    {
      answers: { name: ['회원 이름을 입력해 주세요.'], tel: ['연락처를 확인해 주세요.'] },
      consents: ['필수 동의 항목을 확인해 주세요.'],
      signature: ['서명해 주세요.'],
    },
  ])
  // Sets the server's clock to exactly the deadline, which shows that this moment itself already
  // counts as expired.
  server.world.now = new Date(Date.parse(sent.expires_at))
  expect(await status(publicFormClient.get(tokenOf(sent)))).toBe(410)
})

it('sends no data of a signed-in account with a public form', async () => {
  const sent = await create()
  const spy = vi.fn(browserFetch(server))
  // The spy is installed after `create`, so it records only the public calls: one to read the form
  // and one to submit it.
  vi.stubGlobal('fetch', spy)
  await handIn(tokenOf(sent), 'x')
  expect(spy).toHaveBeenCalledTimes(2)
  for (const [, options] of spy.mock.calls) {
    expect(options!.credentials).toBe('omit')
    expect(Object.keys(options!.headers ?? {})).not.toContain('Authorization')
  }
})
