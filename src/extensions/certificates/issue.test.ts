/*
 * Tests the wizard for issuing certificates together with the real request functions and a local
 * server. Each device has its own wizard state, while all devices share the server's tables, so
 * two of them can stand for two windows or people. Tests inject lost responses and refusals
 * through `server.world.faults`, run the timers by hand and then compare the wizard's state with
 * the stored rows.
 */
import { beforeEach, expect, it } from 'vitest'
import { certificateDrafts, certificateIssues } from '../../../local-server/tables/certificates'
import { settled, useLocalServer } from '../../../tests/localServer'
import { certificatesApi as api } from './api'
import { createIssue } from './issue'
import { beginWithTemplate } from './issueData'
import type { CertificateRecipient } from './records'

const server = useLocalServer()
beforeEach(() => server.signIn())

const options = { center_name: '한빛 태권도', today: '2026-12-31' }
/**
 * Reads the server's rows directly, since a device's own list may be out of date.
 */
const drafts = () => server.world.rows(certificateDrafts, 'A1').rows
/**
 * Returns the recipients of certificates with the title that these tests use. Names stay in the
 * list as often as they were issued, so a duplicate shows.
 */
const issued = () =>
  server.world
    .rows(certificateIssues, 'A1')
    .rows.filter(({ title }) => title === '감사장')
    .map(({ recipient_name }) => recipient_name)
const guests = (...names: string[]): CertificateRecipient[] =>
  names.map((name) => ({ member_id: null, name, values: {} }))

/** Opens the wizard on one device. Timers run only when the test calls `wait`. */
async function openDevice() {
  const waiting = new Set<() => void>()
  const issue = createIssue({
    client: {
      drafts: () => api.drafts('A1'),
      draft: (id) => api.draft('A1', id),
      saveDraft: (draft) => api.saveDraft('A1', draft),
      deleteDraft: (id) => api.deleteDraft('A1', id),
      issue: (request) => api.issue('A1', request),
      correct: (id, request) => api.correct('A1', id, request),
      batch: (id) => api.batch('A1', id),
      retry: (id) => api.retry('A1', id),
    },
    clock: {
      // The delay is ignored: a timer stays in the set until `wait` runs it or the returned
      // function cancels it.
      after(_ms, run) {
        waiting.add(run)
        return () => waiting.delete(run)
      },
    },
    options,
  })
  // Draft saving needs the list of existing drafts to recognise, after a lost response, which
  // draft is new.
  await issue.readDrafts()
  const { state } = issue
  return {
    ...issue,
    /** Runs all pending timers. */
    async wait() {
      // Copies and clears the set first, so timers that are started by these callbacks run only at
      // the next `wait`.
      const due = [...waiting]
      waiting.clear()
      due.forEach((run) => run())
      await settled()
    },
    // Changes the state directly, as the form would, and then has to report it with `changed`.
    // Without `recipients`, the current ones stay.
    write(title: string, recipients = state.data.recipients) {
      Object.assign(state.data, { recipients })
      state.data.content.title = title
      issue.changed()
    },
  }
}

it('saves to a single draft, even if a response is lost', async () => {
  const device = await openDevice()
  await device.wait()
  // Opening the wizard alone must not create a draft.
  expect(drafts()).toEqual([])
  device.write('감사')
  expect(device.state.status).toBe('waiting')
  // The server stores the draft, but the device gets no response and doesn't know its id. The next
  // save has to find that draft instead of creating a second one.
  server.world.faults.push({ route: 'POST /certificates/drafts/', lost: true })
  await device.wait()
  expect(device.state.status).toBe('failed')
  device.write('감사장')
  await device.wait()
  server.world.faults.push({ route: 'PATCH /certificates/drafts/{id}/', lost: true })
  device.write('감사장', guests('박보호'))
  await device.wait()
  device.write('감사의 글')
  await device.wait()
  expect(device.state.status).toBe('saved')
  expect(drafts().map(({ name, data }) => [name, data.recipients.length])).toEqual([['감사의 글', 1]])
})

it('saves a text that was restored after a lost response, as the server may hold the other one', async () => {
  const device = await openDevice()
  device.write('감사')
  await device.wait()
  server.world.faults.push({ route: 'PATCH /certificates/drafts/{id}/', lost: true })
  device.write('감사장')
  await device.wait()
  // This is the last text that was confirmed. `send` forgets the confirmed text before each
  // request; otherwise this save would be skipped and the server would keep the other title.
  device.write('감사')
  await device.wait()
  expect([device.state.status, drafts().map(({ name }) => name)]).toEqual(['saved', ['감사']])
})

it('waits until a Korean syllable is complete, and saves again what was typed during a save', async () => {
  const device = await openDevice()
  device.beginComposition()
  device.write('감')
  // The change is marked as waiting, but no timer starts during composition. `endComposition`
  // starts it.
  await device.wait()
  expect(drafts()).toEqual([])
  device.endComposition()
  const held = server.hold('POST /certificates/drafts/')
  await device.wait()
  // Makes sure that the first text is already on its way before the title changes.
  await held.asked
  device.write('감사')
  held.release()
  await settled()
  // The response confirms only the text that was sent, so the newer title still has to be saved.
  expect(device.state.status).toBe('waiting')
  await device.wait()
  expect(drafts().map(({ name }) => name)).toEqual(['감사'])
})

it("loses no text to another window or a deletion elsewhere, and doesn't restore a deleted draft", async () => {
  const [one, other] = [await openDevice(), await openDevice()]
  one.write('하나')
  await one.save()
  await other.open(one.state.draft!.id)
  other.write('둘')
  await other.save()
  // This device still has the revision from before the other one saved, so its save must end in a
  // conflict and not overwrite the other text.
  one.write('셋')
  expect([await one.save(), one.state.status]).toEqual([false, 'conflict'])
  await one.saveAsNew()
  expect(drafts().map(({ name }) => name)).toEqual(['둘', '셋'])
  await one.removeDraft(other.state.draft!.id)
  // The draft of this device has just been deleted. The save notices that and stores the text as a
  // new draft.
  other.write('넷')
  expect(await other.save()).toBe(true)
  expect(drafts().map(({ name }) => name)).toEqual(['셋', '넷'])
  // Leaves a save pending. Removing the draft must cancel it, or the timer would create the draft
  // again.
  one.write('다섯')
  await one.removeDraft(one.state.draft!.id)
  await one.wait()
  expect(drafts().map(({ name }) => name)).toEqual(['넷'])
})

it('issues exactly once, even if the response is lost or the window or device changes', async () => {
  const device = await openDevice()
  device.write('감사장', guests('박보호', '이보호', '최보호'))
  server.world.faults.push({ route: 'POST /certificates/batches/', lost: true })
  // Two calls at once, like a double click.
  await Promise.all([device.confirm(), device.confirm()])
  expect(device.state.error).toContain('처리 결과를 확인하지 못했습니다.')
  // The certificates may exist already, so the request stays in the data, and its draft lets
  // another device continue.
  expect(device.state.data.pending_request).toBeTruthy()
  device.dispose()

  const next = await openDevice()
  await next.open(drafts()[0]!.id)
  expect([next.state.step, next.state.data.pending_request?.recipients.length]).toEqual([3, 3])
  // Repeats the stored request with its `request_id`, so the server doesn't issue the three
  // certificates again.
  await next.confirm()
  await settled()
  expect(issued()).toEqual(['박보호', '이보호', '최보호'])
  expect([next.state.batch?.issues.length, next.state.drafts]).toEqual([3, []])

  const states = () => next.state.batch?.issues.map(({ status }) => status)
  // Moves the server's clock on before the next poll, so that pending certificates can be
  // finished.
  const later = async () => {
    server.world.now = new Date(server.world.now.getTime() + 3000)
    await next.wait()
  }
  // One failed poll must neither change the known statuses nor stop the polling.
  server.world.faults.push({ route: 'GET /certificates/batches/{id}/', status: 502 })
  await later()
  expect(states()).toContain('pending')
  // No error message: people would think that nothing was issued, and press the button again.
  expect([next.state.isUnread, next.state.error]).toEqual([true, ''])
  await later()
  expect([states(), next.state.isUnread]).toEqual([['issued', 'failed', 'issued'], false])
  // Only the second certificate had failed; the two issued ones must not appear twice.
  await next.retry()
  await later()
  expect(states()).toEqual(['issued', 'issued', 'issued'])
})

it('asks before somebody gets the same certificate twice, and continues with the same request', async () => {
  const device = await openDevice()
  device.write('감사장', guests('박보호'))
  await device.confirm()
  // Starts a new certificate with fresh data, so the next request isn't a repetition of the first.
  device.load(beginWithTemplate([], options))
  server.world.now = new Date(server.world.now.getTime() + 3000)
  device.write('감사장', guests('박보호'))
  await device.confirm()
  // Consent must not create a new request: the key is compared again after the second
  // confirmation.
  const key = device.state.data.pending_request!.request_id
  expect(device.state.warnings).toHaveLength(1)
  device.state.isAcknowledged = true
  await device.confirm()
  expect([device.state.data.pending_request!.request_id, issued()]).toEqual([key, ['박보호', '박보호']])
})

it('takes back the consent to duplicates in the draft, too, if the server finds more of them', async () => {
  const device = await openDevice()
  device.write('감사장', guests('박보호'))
  const warnings = [{ name: '박보호', message: '2026-12-30 발급' }]
  // Applies twice: to the first request and to the one sent with the user's consent.
  server.world.faults.push({
    route: 'POST /certificates/batches/',
    status: 409,
    body: { warnings },
    times: 2,
  })
  await device.confirm()
  device.state.isAcknowledged = true
  await device.confirm()
  await settled()
  // If the draft kept the old consent, whoever opens it next could issue duplicates that nobody
  // has agreed to.
  expect(drafts()[0]!.data.pending_request?.acknowledge_duplicates).toBe(false)
})

it('unlocks the text if the user cancels, but not if the certificates may have been issued', async () => {
  const [colleague, device] = [await openDevice(), await openDevice()]
  colleague.write('감사장', guests('박보호'))
  await colleague.confirm()
  server.world.now = new Date(server.world.now.getTime() + 3000)
  device.write('감사장', guests('박보호', '이보호'))
  await device.confirm()
  expect(device.state.warnings).toHaveLength(1)
  // The server has only warned and issued nothing, so the request can be dropped. While it is
  // pending, changes aren't saved to the draft.
  device.reconsider()
  device.write('감사장', guests('이보호'))
  await device.wait()
  expect(drafts().map(({ data }) => [data.pending_request, data.recipients.length])).toEqual([[null, 1]])

  server.world.faults.push({ route: 'POST /certificates/batches/', lost: true })
  await device.confirm()
  // This time the response was lost, so cancelling must have no effect. Otherwise the changed data
  // could go out as a second request.
  device.reconsider()
  expect(device.state.data.pending_request).toBeTruthy()
  await device.confirm()
  expect(issued()).toEqual(['박보호', '이보호'])
})

it('treats only the request without a response as possibly issued, not the next one', async () => {
  const [colleague, device] = [await openDevice(), await openDevice()]
  colleague.write('감사장', guests('박보호'))
  await colleague.confirm()
  server.world.now = new Date(server.world.now.getTime() + 3000)
  device.write('감사장', guests('박보호'))
  const route = 'POST /certificates/batches/'
  // The 502 leaves open whether anything was issued, but the 400 is a clear answer. The third call
  // reaches the server and gets the warning about duplicates, after which cancelling is allowed
  // again.
  server.world.faults.push({ route, status: 502 }, { route, status: 400, body: { errors: [] } })
  await device.confirm()
  await device.confirm()
  await device.confirm()
  expect(device.state.warnings).toHaveLength(1)
  device.reconsider()
  expect(device.state.data.pending_request).toBeNull()
})

// The last column is the number of errors for single recipients. A missing right concerns the
// whole request and adds none.
it.each([
  ['what is missing', { status: 400, body: { errors: [{ index: 0, message: '이름을 입력해 주세요.' }] } }, 1],
  ['a right that has gone', { status: 403, body: { detail: '권한이 없습니다.' } }, 0],
])('lets the user continue after a refusal because of %s', async (_why, refusal, errors) => {
  const device = await openDevice()
  device.write('감사장', guests('박보호'))
  server.world.faults.push({ route: 'POST /certificates/batches/', ...refusal })
  await device.confirm()
  expect(device.state).toMatchObject({
    isConfirming: false,
    isSending: false,
    data: { pending_request: null },
  })
  expect(device.state.errors).toHaveLength(errors)
  // The stored draft must be unlocked too, or it would open with the refused request.
  expect(drafts()[0]!.data.pending_request).toBeNull()
  await device.confirm()
  expect(issued()).toEqual(['박보호'])
})
