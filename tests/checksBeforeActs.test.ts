import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import type { Component } from 'vue'
import { cardNumber } from '@/api/cardNumber'
import AssignmentSubmitModal from '@/components/assignment/AssignmentSubmitModal.vue'
import { fetchPanels } from '@/components/common/panelOnDemand'
import PaymentEditor from '@/components/payment/form/PaymentEditor.vue'
import PayssamInvoiceEditor from '@/components/payment/invoice/PayssamInvoiceEditor.vue'
import PlanMultiFormModal from '@/components/transport/PlanMultiFormModal.vue'
import { apiClient } from '@/core/apiClient'
import EventDetail from '@/extensions/event-participation/EventDetail.vue'
import InventoryApp from '@/extensions/inventory/InventoryApp.vue'
import ReportDetail from '@/extensions/member-reports/ReportDetail.vue'
import RankExamsApp from '@/extensions/rank-exams/RankExamsApp.vue'
import LessonApplications from '@/pages/lesson/LessonApplications.vue'
import ConsultationList from '@/pages/consultation/ConsultationList.vue'
import MemberDetail from '@/pages/member/MemberDetail.vue'
import MemberForm from '@/pages/member/MemberForm.vue'
import MemberList from '@/pages/member/MemberList.vue'
import DelinquentList from '@/pages/payment/DelinquentList.vue'
import StaffForm from '@/pages/staff/StaffForm.vue'
import { todayInSeoul, weekdayOf } from '@/utils/dates'
import { members } from '../local-server/tables/members'
import { settled, useLocalServer } from './localServer'
import { mountApp } from './mountApp'
import { button, buttons, chooseFiles, fill, press } from './page'
import { workbookOf } from './workbookOf'

const server = useLocalServer()
beforeAll(fetchPanels)

/** An action of the user, and the checks that the client makes before it. */
interface Act {
  screen: Component
  center?: string
  address: string
  props?: Record<string, unknown>
  /** Routes that fail as soon as the screen has loaded. */
  checks: string[]
  /** Fills in the form and clicks the button that starts the action. */
  begin: () => Promise<unknown>
  /** Buttons that people press afterwards, to answer the action's own question or one about the failed check. */
  confirm?: (string | RegExp)[]
  /** The request that carries out the action. */
  write: string
}
const tick = async (selector: string) => {
  await vi.waitFor(() => document.querySelector<HTMLInputElement>(selector)!.click())
  await settled()
}
const upload = (rows: string[][], name: string) =>
  vi.waitFor(() =>
    chooseFiles([new File([workbookOf({ 명단: rows })], name)], document.querySelector('[role=dialog]')!),
  )

const ACTS: Record<string, Act> = {
  'recording a payment': {
    screen: PaymentEditor,
    address: 'payment/create?member_id=1&lesson_id=2',
    checks: ['GET /payment/details/by-member/{id}/', 'GET /payment/payssam/invoices/'],
    begin: async () => (await fill('금액', '150,000'), press('저장')),
    write: 'POST /payment/records/create/',
  },
  'sending a bill': {
    screen: PayssamInvoiceEditor,
    center: 'B2',
    address: 'payment/invoices/create?member_id=2&lesson_id=3&payment_type=period',
    checks: ['GET /payment/details/by-member/{id}/', 'GET /payment/payssam/invoices/'],
    begin: async () => (await fill('금액', '150,000'), press('청구서 보내기')),
    confirm: ['TALK 발송'],
    write: 'POST /payment/payssam/invoices/',
  },
  'asking for money': {
    screen: DelinquentList,
    address: 'payment/delinquent',
    checks: ['GET /payment/details/by-member/{id}/', 'GET /member/{id}/', 'GET /lesson/{id}/'],
    async begin() {
      await tick('tbody input[type=checkbox]')
      await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
      await press('전송')
    },
    write: 'POST /notification/send-warning/',
  },
  'writing to people who had a consultation': {
    screen: ConsultationList,
    address: 'consultation',
    checks: ['GET /member/{id}/'],
    async begin() {
      await tick('[aria-label="현재 페이지 전체 선택"]')
      await press('일괄 처리')
      await press('문자 보내기')
    },
    write: 'POST /notification/recipients/',
  },
  'pausing members': {
    screen: MemberList,
    address: 'member',
    checks: ['GET /member/{id}/'],
    async begin() {
      await tick('tbody input[type=checkbox]')
      await press('일괄 처리')
      await press('이용정지 처리')
    },
    confirm: ['적용'],
    write: 'POST /member/bulk-update/',
  },
  'registering a member': {
    screen: MemberForm,
    address: 'member/create',
    checks: ['GET /member/'],
    async begin() {
      await fill('이름', '김하늘')
      await fill('전화번호', '01000000000')
      await press('저장')
    },
    write: 'POST /member/',
  },
  'registering an employee': {
    screen: StaffForm,
    address: 'staff/create',
    checks: ['GET /staff/'],
    async begin() {
      await fill('이름', '김하늘')
      await fill('전화번호', '01000000000')
      await press('저장')
    },
    write: 'POST /staff/',
  },
  "taking a rider off today's bus": {
    screen: PlanMultiFormModal,
    address: 'transport',
    props: { modelValue: true, editMemberId: 1, 'onUpdate:modelValue': () => {} },
    checks: ['GET /transport/dashboard/'],
    begin: async () => (await press(`${weekdayOf(todayInSeoul())}요일`), press('수정')),
    write: 'POST /transport/plan/save_member/',
  },
  'inviting a guardian': {
    screen: MemberDetail,
    address: 'member/2',
    checks: ['GET /member/{id}/'],
    async begin() {
      const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })
      button(/^연결 계정 관리/).dispatchEvent(enter)
      await press('추가 계정 초대')
    },
    write: 'POST /invites/create/',
  },
  'confirming a sign-up': {
    screen: LessonApplications,
    address: 'lesson/9/applications',
    checks: ['GET /lesson/{id}/applications/', 'GET /lesson/{id}/applications/registrations/'],
    begin: async () => (await press('승인'), press('신청 승인')),
    write: 'POST /lesson/{id}/applications/registrations/{registration}/action/',
  },
  'turning a sign-up down': {
    screen: LessonApplications,
    address: 'lesson/9/applications',
    checks: ['GET /lesson/{id}/applications/registrations/'],
    async begin() {
      await press('반려')
      await fill('반려 사유', '수강 대상이 아닙니다.')
      await press('반려 처리')
      await press('반려')
    },
    write: 'POST /lesson/{id}/applications/registrations/{registration}/action/',
  },
  'handing in homework': {
    screen: AssignmentSubmitModal,
    address: 'member/2',
    props: {
      modelValue: true,
      centerCode: 'A1',
      lessonId: 2,
      assignmentId: 3,
      editMemberId: '2',
      'onUpdate:modelValue': () => {},
    },
    checks: ['GET /tools/assignments/{id}/'],
    begin: async () => (await fill(document.querySelector('textarea')!, '규칙을 읽었습니다.'), press('제출')),
    confirm: ['그래도 제출'],
    write: 'POST /lesson/{lesson}/assignment/{assignment}/submit/',
  },
  'publishing reports': {
    screen: ReportDetail,
    address: 'extensions/member-reports/1',
    checks: ['GET /member-reports/entries/{id}/'],
    async begin() {
      for (const box of [0, 1])
        document.querySelectorAll<HTMLInputElement>('[aria-label$="리포트 선택"]')[box]!.click()
      await press('일괄 처리')
      await press('리포트 공개')
    },
    confirm: ['공개'],
    write: 'POST /member-reports/batches/{id}/publish/',
  },
  'importing participants': {
    screen: EventDetail,
    address: 'extensions/event-participation/7',
    checks: ['GET /member/'],
    async begin() {
      await press('가져오기')
      await upload(
        [
          ['회원번호', '이름', '참가내용'],
          ['1001', '', '품새'],
        ],
        '명단.xlsx',
      )
      await press('내용 확인')
    },
    confirm: ['선택한 1행 적용'],
    write: 'POST /event-participation/events/{id}/import/',
  },
  'importing goods': {
    screen: InventoryApp,
    address: 'extensions/inventory',
    checks: ['GET /inventory/items/'],
    async begin() {
      await press('더보기')
      await press('엑셀 업로드')
      const head = ['물품명', '분류', '규격·단계', '초기 수량', '단위', '보관 위치']
      await upload([head, ['풀', '소모품', '', '5', '개', '창고']], '물품.xlsx')
    },
    confirm: ['1개 등록'],
    write: 'POST /inventory/spreadsheet/',
  },
  'giving goods to a lesson': {
    screen: InventoryApp,
    address: 'extensions/inventory',
    checks: ['GET /lesson/{id}/members/', 'GET /member/{id}/'],
    async begin() {
      await press('미트')
      await press('지급')
      await press('대상 수업')
      await press('유아부', await vi.waitFor(() => document.querySelector('[role=listbox]')!))
    },
    confirm: ['검색 결과 전체 선택', /추가 지급할게요/, '지급 처리'],
    write: 'POST /inventory/items/{id}/actions/',
  },
  'confirming exam results': {
    screen: RankExamsApp,
    address: 'extensions/rank-exams/1',
    checks: ['GET /rank-exams/exams/{id}/'],
    begin: async () => (await press('결과 확인'), press(/^결과 확정/)),
    confirm: ['결과 확정·승급 반영'],
    write: 'POST /rank-exams/exams/{id}/finalize/',
  },
}

const FAILURES = {
  broken: (route: string) => void server.world.faults.push({ route, status: 500, times: Infinity }),
  refused: (route: string) => void server.world.faults.push({ route, status: 403, times: Infinity }),
  silent(route: string) {
    for (let request = 0; request < 25; request++) server.hold(route)
  },
}

async function open({ screen, center = 'A1', address, props = {} }: Act) {
  await server.signIn('owner', center)
  await mountApp(screen, props, `/center/${center}/${address}`)
  await settled()
}

it.each(Object.keys(ACTS).flatMap((act) => Object.keys(FAILURES).map((failure) => [act, failure] as const)))(
  '%s works although its check is %s',
  async (name, failure) => {
    const { checks, begin, confirm = [], write } = ACTS[name]!
    vi.spyOn(console, 'error').mockImplementation(() => {})
    const patience: AbortController[] = []
    vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
      patience.push(new AbortController())
      return patience.at(-1)!.signal
    })
    await open(ACTS[name]!)

    for (const route of checks) FAILURES[failure as keyof typeof FAILURES](route)
    let hasArrived = false
    const pass = async () => void (hasArrived = true)
    server.world.faults.push({ route: write, pass, times: Infinity })
    await begin()
    await settled()
    // End the three seconds that the checks may take.
    for (const timer of patience) timer.abort()
    await settled()
    for (const answer of confirm) {
      await press(answer)
      await settled()
    }
    expect(hasArrived).toBe(true)
  },
)

// The names for a list of member numbers come from the list of all members.
it.each(Object.keys(ACTS).filter((name) => name !== 'importing participants'))(
  '%s checks little in a centre of 3,000 members',
  async (name) => {
    const { center = 'A1', checks, begin } = ACTS[name]!
    const table = server.world.rows(members, center)
    const sample = { ...structuredClone(table.rows[0]!), linked_users: [], lesson_schedules: [] }
    for (let number = 5000; number < 8000; number++)
      table.add({ ...sample, name: `학생${number}`, member_id: cardNumber(number) })
    await open(ACTS[name]!)

    let requests = 0
    let size = 0
    for (const route of checks)
      server.world.faults.push({ route, pass: async () => void requests++, times: Infinity })
    const counter = apiClient.interceptors.response.use((answer) => {
      size += JSON.stringify(answer.data).length
      return answer
    })
    onTestFinished(() => apiClient.interceptors.response.eject(counter))
    await begin()
    await settled()
    expect(requests).toBeLessThanOrEqual(20)
    expect(size).toBeLessThan(200_000)
  },
)
