/*
 * Runs the page of one report set against the local server: writing and correcting reports,
 * publishing, notifying, printing, cancelling and reading the history. The tests press and type on
 * the page, and change the server's rows directly to act as a colleague. They then read the same
 * rows to see what was stored. Faults pushed to the server make a request fail or lose its
 * response. Table changes that the first load should show have to come before `open`.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { batches, entries, events } from '../../../local-server/tables/memberReports'
import { fetchPanels } from '@/components/common/panelOnDemand'
import * as download from '@/utils/download'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import type { MemberReport } from './records'
import ReportDetail from './ReportDetail.vue'

const SAVE = 'PATCH /member-reports/entries/{id}/'
const server = useLocalServer()
beforeAll(fetchPanels)
/**
 * Resolves once the history button's label is on the page and loading has settled, so that a test
 * can read the list at once. It signs in again where a test has already done so, which leaves
 * changes to the tables in place.
 */
const open = async (id = 1, query = '') => {
  await server.signIn()
  const opened = await mountApp(ReportDetail, {}, `/center/A1/extensions/member-reports/${id}${query}`)
  await says('변경 이력')
  await settled()
  return opened
}
/**
 * The array is new at each call, but its rows are the server's own objects. Assigning to one
 * changes what the server holds, and a row kept in a variable shows later saves.
 */
const rows = (batch = 1) => server.world.rows(entries, 'A1').rows.filter((row) => row.batch === batch)
/**
 * The heading of the open editor, or undefined without one. Headings of other dialogs, such as the
 * one for publishing, don't end in this word.
 */
const title = () =>
  [...document.querySelectorAll('[role=dialog] h2')]
    .map(({ textContent }) => textContent.trim())
    .find((text) => text.endsWith(' 리포트'))
const summary = () => document.querySelector<HTMLTextAreaElement>('[role=dialog] textarea')!
/**
 * Waits for the text field as well as the heading, because `fill` needs the field and the heading
 * alone doesn't prove that the entry has loaded.
 */
const write = async (name: string) => {
  await press(name)
  await vi.waitFor(() => expect(title()).toBe(`${name} 리포트`))
  await vi.waitFor(() => expect(summary()).not.toBeNull())
}
/**
 * Clicks the first `count` checkboxes, which toggles them. It selects rows only if none of these
 * is selected yet, so call it with an empty selection.
 */
const choose = async (count: number) => {
  // Rows can't be selected while the list is loading.
  await settled()
  const boxes = [...document.querySelectorAll<HTMLInputElement>('[aria-label$="리포트 선택"]')].slice(
    0,
    count,
  )
  for (const box of boxes) box.click()
  await settled()
}
/** Marks all reports as completed except the first `count`. A page of the list has twenty rows. */
function leaveDrafts(count: number) {
  // Keeps the order of the rows: with a count of 22, the first 22 drafts stay and the rest become
  // completed. A count of 0 leaves no drafts.
  const drafts = rows().filter(({ state }) => state === 'draft')
  for (const row of drafts.slice(count)) row.state = 'completed'
}

it('opens one unfinished report after another, across pages, until none is left', async () => {
  await server.signIn()
  leaveDrafts(22)
  await open()
  await press('필터')
  const select = document.querySelector('[role=combobox][aria-label="작성 상태"]')!
  // The choices appear only after the select has opened, so the second key press has to wait for
  // its target.
  select.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  const choice = await vi.waitFor(() => button('작성 중'))
  choice.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => expect(document.querySelector('tbody')!.textContent).not.toContain('작성 완료'))
  const names = [...document.querySelectorAll('tbody .record-link')].map((link) => link.textContent.trim())
  expect(names).toHaveLength(20)
  // Starts at the 19th of 20 rows, so that the walk soon has to cross to the next page.
  await write(names[18]!)
  const seen: string[] = []
  for (let done = false; !done;) {
    const now = title()!
    seen.push(now)
    await fill(summary(), `${now} 총평`)
    const save = button('저장하고 다음 회원')
    // The second click arrives while the first save is still running. If it counted, a report
    // would be saved twice or a member skipped, and the totals below would differ.
    save.click()
    save.click()
    // Runs repeatedly until one of two things is true: the closing message is shown, which also
    // ends the loop, or another member's editor is ready with its text field.
    await vi.waitFor(() => {
      done = document.body.textContent.includes('현재 목록의 마지막 회원까지 저장했습니다.')
      expect(done || (!!title() && title() !== now && !!summary())).toBe(true)
    })
  }
  // Of 22 drafts, the walk covers numbers 19, 20, 21 and 22. That makes 4 different titles and
  // leaves 22 - 4 = 18 drafts.
  expect(new Set(seen).size).toBe(4)
  expect(rows().filter(({ state }) => state === 'draft')).toHaveLength(18)
  expect(rows().filter((row) => row.summary.endsWith('리포트 총평'))).toHaveLength(4)
})

it('continues with the first report on the next page if the saved ones stay in the list', async () => {
  await open(2)
  const links = () =>
    [...document.querySelectorAll('tbody .record-link')].map((one) => one.textContent.trim())
  // The 20th link is the last on the first page, so the next member can only come from the second
  // page.
  const last = links()[19]!
  // A published report can't be saved without a reason for the correction, which would stop the
  // walk at the first save.
  for (const row of rows(2)) row.published = row.published_at = null
  await write(last)
  await press('저장하고 다음 회원')
  // The list has changed pages once the saved name is gone. Only then does the first link name the
  // expected member.
  await vi.waitFor(() => expect(links()).not.toContain(last))
  await vi.waitFor(() => expect(title()).toBe(`${links()[0]} 리포트`))
})

it('shows a colleague’s text beside the user’s, and loses neither', async () => {
  await open()
  await write('황소율')
  await fill(summary(), '내가 쓴 총평')
  // The editor still holds revision 1, so its next save conflicts with revision 2 on the server.
  Object.assign(rows()[0]!, { revision: 2, summary: '동료가 쓴 총평' })
  await press('작성 완료')
  await says('현재 저장된 총평: 동료가 쓴 총평')
  await says('내가 입력한 총평: 내가 쓴 총평')
  // While the conflict is undecided, the editor sends nothing. The user first has to choose
  // between the two versions.
  expect(button('작성 완료').disabled).toBe(true)
  await press('내 입력 유지하고 다시 확인')
  await says('내 입력을 유지했습니다.')
  await press('작성 완료')
  await says('작성 내용을 저장했습니다.')
  // Keeping the input bases the next save on the colleague's revision 2, so the server accepts it
  // and moves to 3.
  expect(rows()[0]).toMatchObject({ revision: 3, summary: '내가 쓴 총평', state: 'completed' })
})

it('lists a report with a colleague’s changes after the user has accepted them', async () => {
  await open()
  await write('황소율')
  Object.assign(rows()[0]!, { revision: 2, state: 'completed' })
  await press('임시 저장')
  // This replaces the content of the editor only. The row in the list behind it is still the old
  // one until the dialog closes.
  await press('최신 내용으로 다시 작성')
  await press('취소')
  await vi.waitFor(() => expect(document.querySelector('tbody tr')!.textContent).toContain('작성 완료'))
})

it('distinguishes text typed after a request without a response from a colleague’s', async () => {
  await open()
  await write('황소율')
  await fill(summary(), '처음')
  // The server carries out this save, but its answer never reaches the page. The editor can't tell
  // whether '처음' was stored.
  server.world.faults.push({ route: SAVE, lost: true })
  await press('임시 저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill(summary(), '처음부터 끝까지')
  // The server recognises the repeated request, and refuses only the new text.
  rows()[0]!.published = {} as MemberReport
  await press('임시 저장')
  await says('정정 사유를 입력해 주세요.')
  rows()[0]!.published = null
  // This succeeds only if the editor has kept the revision from the repeated request, even though
  // the server refused the new text right after it. With the old revision, the user's own save
  // would look like a colleague's change.
  await press('임시 저장')
  await says('작성 내용을 저장했습니다.')
  expect(rows()[0]!.summary).toBe('처음부터 끝까지')
})

it('updates the records, saves the typed text with them, and stays open', async () => {
  await open()
  await write('황소율')
  await fill(summary(), '이번 달 총평')
  await press('최신 기록 가져오기')
  await says('최신 기록을 가져올까요?')
  await press('가져오기')
  await vi.waitFor(() => expect(rows()[0]!.revision).toBe(2))
  await settled()
  expect(title()).toBe('황소율 리포트')
  expect(summary().value).toBe('이번 달 총평')
  // The refresh has stored the typed text, so nothing counts as unsaved and the editor closes
  // without a further question.
  await press('취소')
  await vi.waitFor(() => expect(title()).toBeUndefined())
})

it('corrects a published report with a reason, and keeps the version that families see', async () => {
  await open()
  await write('한하은')
  await press('미리보기')
  // The missing reason has to bring the user to its field even when the preview was on screen.
  await press('작성 완료')
  await says('정정 사유를 입력해 주세요.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('정정 사유')))
  await fill('정정 사유', '오타')
  await fill(summary(), '고친 총평')
  await press('최신 기록 가져오기')
  await press('가져오기')
  await vi.waitFor(() => expect(rows().some(({ summary }) => summary === '고친 총평')).toBe(true))
  await settled()
  // The reason typed above is still in the form.
  await press('작성 완료')
  await says('작성 내용을 저장했습니다.')
  // The row holds the working text, while `published` holds a separate version. A correction
  // changes the first and leaves the second alone until the report is published again.
  const row = rows().find(({ published }) => published)!
  expect(row.summary).toBe('고친 총평')
  expect(row.published!.summary).not.toBe('고친 총평')
})

it('shows a cancelled set as read-only', async () => {
  await open(4)
  await says('취소한 리포트입니다.')
  expect(buttons('리포트 취소')).toHaveLength(0)
  await press('보기')
  await says('선생님 총평')
  expect(buttons('작성 완료')).toHaveLength(0)
})

it('publishes finished reports only', async () => {
  await open()
  await choose(1)
  await press('일괄 처리')
  await press('리포트 공개')
  await says('작성 중 1명: 황소율')
  // The selection consists of a single draft, so there is nothing left to publish. With a finished
  // report added below, the draft is merely left out.
  expect(button('공개').disabled).toBe(true)
  await press('취소')
  // The first report is already selected.
  document.querySelectorAll<HTMLInputElement>('[aria-label$="리포트 선택"]')[1]!.click()
  await press('일괄 처리')
  await press('리포트 공개')
  await says('1명은 제외합니다.')
  await settled()
  // Taken before publishing. These are the server's own rows, so the checks below see the result
  // without reading the table again.
  const [unwritten, written] = rows()
  await press('공개')
  await says('변경 내용을 저장했습니다.')
  expect(unwritten!.published).toBeNull()
  expect(written!.published_revision).toBe(written!.revision)
})

it('publishes selected reports, and asks to select again after a colleague’s change', async () => {
  await server.signIn()
  leaveDrafts(0)
  await open()
  // Two different dates make the dialog list the selected reports by the day on which their
  // records were collected.
  rows()[0]!.collected_at = '2026-03-02T01:00:00Z'
  rows()[1]!.collected_at = '2026-03-04T01:00:00Z'
  await choose(2)
  // A click beside the checkbox must not open the editor.
  document.querySelector('[aria-label$="리포트 선택"]')!.closest('td')!.click()
  await settled()
  expect(title()).toBeUndefined()
  await press('일괄 처리')
  await press('리포트 공개')
  await says('미리볼 회원')
  await says('보고 기간이 아직 끝나지 않았습니다')
  await says('기록을 가져온 뒤에 공개한 성적·평가는 리포트에 없습니다.')
  await says('기록을 가져온 날: 2026.03.02 1명: 황소율 / 2026.03.04 1명: ')
  // Changes a report after the dialog has opened, so the revision that the page sends with it is
  // outdated.
  rows()[0]!.revision++
  await press('공개')
  await says('선택한 뒤 변경된 리포트가 있습니다.')
  await press('취소')
  // The old selection refers to outdated revisions and is dropped. That also lets `choose` start
  // from nothing again.
  await says('선택 0명')
  await choose(2)
  await press('일괄 처리')
  await press('리포트 공개')
  await says('미리볼 회원')
  await press('공개')
  await says('변경 내용을 저장했습니다.')
  expect(
    rows()
      .slice(0, 2)
      .every(({ published }) => published),
  ).toBe(true)
})

it('publishes again what was hidden after a request without a response', async () => {
  await server.signIn()
  leaveDrafts(0)
  await open()
  const begin = async (action: string) => {
    await choose(1)
    await press('일괄 처리')
    await press(action)
    await settled()
  }
  await begin('리포트 공개')
  // The report does get published, but the page isn't told so.
  server.world.faults.push({ route: 'POST /member-reports/batches/{id}/publish/', lost: true })
  await press('공개')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await press('취소')
  await begin('공개 취소')
  await press('공개 취소')
  await says('변경 내용을 저장했습니다.')
  expect(rows()[0]!.published).toBeNull()
  // This asks for the same as the request that got no response. It must still count as a new one:
  // if the server took it for a repetition, the report would stay hidden.
  await begin('리포트 공개')
  await press('공개')
  await vi.waitFor(() => expect(rows()[0]!.published).not.toBeNull())
})

it('notifies families once, even if the request gets no response', async () => {
  await open(2)
  await choose(3)
  await press('일괄 처리')
  await press('결과 안내')
  await says('앱 알림함에 안내할 연결 계정')
  // A fault is used up by one request, so the second press below gets its answer.
  server.world.faults.push({ route: 'POST /member-reports/batches/{id}/notifications/', lost: true })
  await press('앱 알림함에 보내기')
  await says('같은 안내는 한 번만 발송됩니다.')
  await press('앱 알림함에 보내기')
  await says('건 안내했습니다.')
})

it('cancels a set with a reason, which the server requires', async () => {
  await open()
  await press('리포트 취소')
  await says('작성을 종료합니다.')
  // The button in the dialog has the same label as the one that opened it. This press confirms, at
  // first without a reason.
  await press('리포트 취소')
  await says('취소 사유를 입력해 주세요.')
  await fill('취소 사유', '기간을 잘못 골랐습니다.')
  await press('리포트 취소')
  await says('취소한 리포트입니다.')
  expect(server.world.rows(batches, 'A1').get(1).state).toBe('cancelled')
})

it('loads the history page by page, each line once, and again at each opening', async () => {
  await open()
  const record = (actor: string) =>
    server.world
      .rows(events, 'A1')
      .add({ batch: 1, action: 'saved', actor, reason: '', at: '2026-03-04T01:00:00Z' })
  const lines = () => document.querySelectorAll('[role=dialog] li')
  await press('변경 이력')
  await vi.waitFor(() => expect(lines()).toHaveLength(20))
  record('이동료')
  await press('더 보기')
  await vi.waitFor(() => expect(lines()).toHaveLength(39))
  await press('더 보기')
  await vi.waitFor(() => expect(lines()).toHaveLength(43))
  expect(buttons('더 보기')).toHaveLength(0)
  await press('닫기')
  await settled()
  await press('변경 이력')
  await vi.waitFor(() => expect(lines()).toHaveLength(20))
  expect(lines()[0]!.textContent).toContain('이동료')
})

const pdfWindow = () => {
  // `opener` starts as an object, so finding null there later proves that the page has cleared it.
  const opened = { opener: {}, closed: false, close: vi.fn(), location: { replace: vi.fn() } }
  vi.spyOn(window, 'open').mockReturnValue(opened as never)
  return opened
}
const print = async (count: number) => {
  await open(2)
  await choose(count)
  await press('일괄 처리')
  await press('PDF·인쇄')
}

it('shows the PDF in a window that opened at the click, and closes it if no file arrives', async () => {
  URL.createObjectURL = () => 'blob:report'
  URL.revokeObjectURL = () => {}
  const opened = pdfWindow()
  await print(3)
  await says('현재 공개본')
  // The window is already open when the export fails, so the page has to close it again.
  server.world.faults.push({ route: 'POST /member-reports/batches/{id}/export/', status: 500 })
  await press('PDF 열기·인쇄')
  await vi.waitFor(() => expect(opened.close).toHaveBeenCalledOnce())
  await press('다시 시도')
  await press('PDF 열기·인쇄')
  await vi.waitFor(() => expect(opened.location.replace).toHaveBeenCalledWith('blob:report'))
  expect(opened.opener).toBeNull()

  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  // A browser that blocks the window returns null from `window.open`. The page then saves the file
  // instead.
  vi.mocked(window.open).mockReturnValue(null)
  // The button is disabled until the previous print has finished, and a press before that would do
  // nothing.
  await vi.waitFor(() => expect(button('PDF 열기·인쇄').disabled).toBe(false))
  await press('PDF 열기·인쇄')
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce())
})

it('doesn’t print reports that have changed since they were selected', async () => {
  await open(2)
  await choose(3)
  // The selection was made at the earlier revision, so the dialog has to refuse it before any file
  // is requested.
  rows(2)[1]!.revision++
  await press('일괄 처리')
  await press('PDF·인쇄')
  await says('작성 내용이 변경되었습니다. 창을 닫고 목록을 새로 불러온 뒤 선택해 주세요.')
  expect(button('PDF 저장').disabled).toBe(true)
  await press('취소')
  await says('선택 0명')
})
