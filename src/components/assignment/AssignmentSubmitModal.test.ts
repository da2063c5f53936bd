/*
 * Runs the submission dialog against a local server and checks what the user sees, which events it
 * emits and what ends up stored. Each test prepares table rows and faults, opens the dialog with
 * `open()`, then works it through its visible Korean button labels. A fault replaces the server's
 * normal response for one request unless `times` says otherwise, so it must be set before the
 * click that triggers that request. The list returned by `open()` shows whether the dialog is
 * still open: it stays empty after a failure and ends with "left" once the dialog has closed.
 */
import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { submissions, uploads } from '../../../local-server/tables/assignments'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, chooseFiles, fill, press } from '../../../tests/page'
import { centerMemberView } from '@/core/center/centerMemberView'
import { useUserStore } from '@/core/session/userStore'
import AssignmentSubmitModal from './AssignmentSubmitModal.vue'

const server = useLocalServer()
/**
 * Whitespace is collapsed so that a line break in a message matches a space in the expected text.
 * The question about an earlier submission, for example, puts the file on its own line, but is
 * awaited as "아이가 낸 글 파일: 그림.png".
 */
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const shows = (wanted: string) => vi.waitFor(() => expect(text()).toContain(wanted))
const comment = () => document.querySelector<HTMLTextAreaElement>('textarea')!
/**
 * Returns the stored rows themselves, so a test can change one to imitate another device and later
 * read from it what the dialog has saved.
 */
const handedIn = (assignment: number, member: number) =>
  server.world
    .rows(submissions, 'A1')
    .rows.filter((row) => row.assignment === assignment && row.member === member)

/**
 * Waits until the dialog shows the file name; a click on the submit button before that could miss
 * the file.
 */
async function attach(name: string, bytes = 3) {
  chooseFiles([new File([new Uint8Array(bytes)], name)])
  await shows(name)
}

/** Opens the dialog; returns the events that it emits. */
async function open(given: object, account = 'owner') {
  await server.signIn(account)
  const told: string[] = []
  // The props are reactive because the dialog closes only when its parent writes `modelValue`
  // back. Without that handler it would stay open and "left" would never be recorded.
  const props = reactive({
    modelValue: true,
    centerCode: 'A1',
    lessonId: 2,
    assignmentId: 3,
    ...given,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
    onSubmitted: () => told.push('submitted'),
    'onAfter:leave': () => told.push('left'),
  })
  // The user is signed in before this, since the account decides which view and which server
  // addresses the dialog uses.
  await mountApp(AssignmentSubmitModal, props, '/center/A1/member/2')
  await vi.waitFor(() => expect(comment()).toBeTruthy())
  return told
}

// The first click has neither text nor file and is refused before a request is made, so the lost
// response is still waiting for the second click. The third click succeeds without a question
// about replacing something: the text was recorded as sent before its response went missing. The
// field keeps its outer spaces after the failure, while the stored comment is trimmed.
it('reports a request without a response as uncertain, keeps the text and sends it again only on request', async () => {
  const told = await open({ editMemberId: '2', existingMemberName: '한하은' })
  server.world.faults = [{ route: 'POST /lesson/{lesson}/assignment/{assignment}/submit/', lost: true }]
  button('제출').click()
  await shows('파일 또는 텍스트 중 하나를 입력해 주세요.')
  await fill(comment(), ' 규칙을 다 읽었습니다. ')
  button('제출').click()
  await shows('제출 중 네트워크 오류가 발생했습니다. 인터넷 상태를 확인해 주세요. 이미 제출되었을 수 있으니')
  expect([comment().value, told]).toEqual([' 규칙을 다 읽었습니다. ', []])

  button('제출').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
  expect(text()).toContain('제출 완료')
  expect(handedIn(3, 2)).toMatchObject([{ comment: '규칙을 다 읽었습니다.' }])
})

// Covers both addresses from which an earlier submission is read: a member loads the own lessons,
// the owner loads the assignment with its submissions.
it.each([
  ['member', 12, 25],
  ['owner', 2, 1],
])(
  'shows %s a submission made meanwhile, and replaces it only after a confirmation',
  async (account, member, assignment) => {
    const told = await open({ editMemberId: member, assignmentId: assignment, lessonId: 1 }, account)
    await fill(comment(), '엄마가 낸 글')
    const rows = server.world.rows(submissions, 'A1')
    const handed = {
      comment: '아이가 낸 글',
      file_name: '그림.png',
      submitted_at: server.world.now.toISOString(),
    }
    // The row changes after the dialog has opened, so its content is not what the dialog knows as
    // the earlier submission. Member 2 already has a row for assignment 1; where there is none,
    // one is added.
    const own = handedIn(assignment, member)[0] ?? rows.add({ assignment, member } as never)
    Object.assign(own, handed)
    // The first check for an earlier submission fails at the address that this account uses. The
    // dialog then can't tell whether something would be replaced and has to ask; cancelling sends
    // nothing.
    server.world.faults = [
      {
        route:
          account === 'member'
            ? 'GET /lesson/enrolled/with-assignments/{id}/'
            : 'GET /tools/assignments/{id}/',
        status: 500,
      },
    ]
    button('제출').click()
    await shows('앞서 제출한 내용이 있는지 확인하지 못했습니다.')
    button('취소').click()
    // Two rounds with the same question: the first is declined, the second accepted. The stored
    // text is compared while the question is open, so the second round also proves that declining
    // changed nothing.
    for (const answer of ['취소', '바꿔서 제출']) {
      await vi.waitFor(() => expect(button('제출').disabled).toBe(false))
      button('제출').click()
      await shows('아이가 낸 글 파일: 그림.png')
      expect(own.comment).toBe('아이가 낸 글')
      button(answer).click()
    }
    await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
    expect(own.comment).toBe('엄마가 낸 글')
  },
)

// The employee switches to the member view, which must also switch the address. The employees'
// address answers 403 here, so the stored text "다 했어요!" can appear in the question only if it came
// from the families' address.
it("loads an employee's own child's submission from the address for families", async () => {
  const told = await open({ editMemberId: 12, assignmentId: 25, lessonId: 1 }, 'staff')
  centerMemberView.select('A1', useUserStore().userInfo!.id, true)
  server.world.faults = [{ route: 'GET /tools/assignments/{id}/', status: 403 }]
  await fill(comment(), '엄마가 낸 글')
  button('제출').click()
  await shows('다 했어요!')
  button('바꿔서 제출').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
})

/** Simulates Google Drive, which accepts each part only when the test says so. */
function fakeDrive() {
  // Holds one function per part sent; calling it lets that part succeed. `send` reports half of
  // the part as loaded at once, which is why the dialog stays at 50% until the test goes on.
  const parts: (() => void)[] = []
  class DriveRequest {
    upload: { onprogress?: (event: object) => void } = {}
    status = 200
    onload = () => {}
    onabort = () => {}
    open() {}
    setRequestHeader() {}
    getResponseHeader = () => null
    /**
     * Reports the abort as a browser would, so that the stop button ends the waiting upload.
     */
    abort = () => this.onabort()
    send(part: Blob) {
      this.upload.onprogress?.({ loaded: part.size / 2 })
      parts.push(() => this.onload())
    }
  }
  // Must be in place before a file is submitted, because the upload creates its request from the
  // global class.
  vi.stubGlobal('XMLHttpRequest', DriveRequest)
  return parts
}

it('resumes an interrupted file, and uploads it only once when the last response was lost', async () => {
  const parts = fakeDrive()
  // Makes the stored submission equal to the text and file given to the dialog. Otherwise the
  // check before sending would find unknown content and ask first.
  Object.assign(handedIn(1, 2)[0]!, { comment: '처음', file_name: '태극 1장.mp4' })
  const told = await open({
    assignmentId: 1,
    submissionId: 3,
    submitted: true,
    existingComment: '<p>처음</p>',
    existingFileName: '태극 1장.mp4',
  })
  expect(comment().value).toBe('처음')
  // The start of the upload is answered by a fault, so the server itself creates no upload. This
  // row gives the later completion request an id that it can find.
  const { id } = server.world.rows(uploads, 'A1').add({ submission: 3, name: '태극 2장.mp4' })
  const base = 'POST /lesson/assignment/submission/direct-upload/'
  const session_url = 'https://www.googleapis.com/upload/drive/v3/files?uploadType=resumable&upload_id=x'
  server.world.faults = [
    { route: base, status: 200, body: { upload_id: String(id), session_url, completed: false } },
    { route: `${base}{id}/complete/`, lost: true },
  ]
  await attach('태극 2장.mp4')
  button('수정').click()
  await shows('파일 업로드 중')
  await vi.waitFor(() => expect(parts).toHaveLength(1))
  await shows('50%')
  button('업로드 중지').click()
  await shows('업로드를 중지했습니다. 제출을 누르면 이어서 올립니다.')

  await vi.waitFor(() => expect(button('수정').disabled).toBe(false))
  button('수정').click()
  await vi.waitFor(() => expect(parts).toHaveLength(2))
  // Only the second part is accepted; the first belongs to the request that was stopped. The file
  // is now complete in Drive, but the response to the completion request is lost.
  parts[1]!()
  await shows('제출 중 네트워크 오류가 발생했습니다.')
  expect(told).toEqual([])

  await vi.waitFor(() => expect(button('수정').disabled).toBe(false))
  button('수정').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
  expect(text()).toContain('수정 제출 완료')
  // The notice of the failed attempt must go away, since it would contradict the success.
  await vi.waitFor(() => expect(text()).not.toContain('네트워크 오류'))
  // Three attempts, two parts: the last attempt only had to complete the upload.
  expect(parts).toHaveLength(2)
  expect(handedIn(1, 2)).toMatchObject([{ comment: '처음', file_name: '태극 2장.mp4' }])
})

it("keeps a new submission for the next attempt, so that an uploaded file isn't sent again", async () => {
  const parts = fakeDrive()
  const told = await open({ editMemberId: '2' })
  const { id } = server.world.rows(uploads, 'A1').add({ submission: 3, name: '감상문.hwp' })
  const base = 'POST /lesson/assignment/submission/direct-upload/'
  const session_url = 'https://www.googleapis.com/upload/drive/v3/files?uploadType=resumable&upload_id=x'
  // The prepared id 3 is handed out once, while the start of the upload may be answered twice with
  // the same session. A second attempt that prepared a new submission would lose the link to the
  // uploaded file and send a second part.
  server.world.faults = [
    {
      route: 'POST /lesson/{lesson}/assignment/{assignment}/submission/prepare/',
      status: 200,
      body: { submission_id: 3 },
    },
    { route: base, status: 200, body: { upload_id: String(id), session_url, completed: false }, times: 2 },
    { route: `${base}{id}/complete/`, lost: true },
  ]
  await attach('감상문.hwp')
  button('제출').click()
  await vi.waitFor(() => expect(parts).toHaveLength(1))
  parts[0]!()
  await shows('이미 제출되었을 수 있으니')
  await vi.waitFor(() => expect(button('제출').disabled).toBe(false))
  button('제출').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
  expect(parts).toHaveLength(1)
})

it('lets employees choose the member, and waits for the list of members', async () => {
  // Set before the dialog opens, because the list of members is loaded on opening.
  server.world.faults = [{ route: 'GET /tools/assignments/{id}/', status: 500 }]
  const told = await open({ suppressSuccessToast: true })
  await shows('제출 대상 회원 목록을 불러오지 못했습니다.')
  expect(button('제출').disabled).toBe(true)
  button('다시 시도').click()
  await vi.waitFor(() => expect(button('제출').disabled).toBe(false))
  await fill(comment(), '신청서를 냈습니다.')
  button('제출').click()
  await shows('제출할 회원 정보를 확인해 주세요.')

  // No member was given to the dialog, so the text alone is refused until one is chosen. The name
  // picked here belongs to member 2, whose row is checked below.
  document.querySelector<HTMLInputElement>('[role=dialog] input[role=combobox]')!.click()
  await press(/한하은/)
  button('제출').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
  expect(handedIn(3, 2)).toMatchObject([{ comment: '신청서를 냈습니다.' }])
})

// A member sees neither the note on submitting for others nor the hint about the link settings, as
// both concern employees.
it('accepts only text while no Drive is linked', async () => {
  const told = await open({ editMemberId: 2, isDriveLinked: false, suppressSuccessToast: true }, 'member')
  expect(text()).toContain('파일 첨부 불가')
  expect([text().includes('대리 제출은'), text().includes('연동 설정')]).toEqual([false, false])
  await fill(comment(), '글로 냅니다.')
  button('제출').click()
  await vi.waitFor(() => expect(told).toEqual(['submitted', 'left']))
  expect(text()).not.toContain('제출 완료')
})

it('asks before a changed text is discarded', async () => {
  const told = await open({ editMemberId: 2 })
  await fill(comment(), '쓰다 만 글')
  button('취소').click()
  await shows('저장하지 않고 나갈까요?')
  button('나가기').click()
  // Leaving without saving closes the dialog but must not report a submission.
  await vi.waitFor(() => expect(told).toEqual(['left']))
})
