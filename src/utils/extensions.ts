import type { LocationQueryRaw } from 'vue-router'

type Way = (member: string) => { name: string; query?: LocationQueryRaw }

/** Everything that the client knows about an extension, except its texts in the catalogue, which load with `productCatalog`. */
export interface Extension {
  title: string
  /** Name of its first screen. */
  page: string
  /** Last part of its address. Default: the id. */
  path?: string
  /** Permission with which employees create and change its records. Default: "manage". */
  write?: string
  /**
   * Set if the extension needs its own setup. The page shown while it is switched off then links to the
   * list of extensions, which has the setup, instead of switching it on.
   */
  startInCatalog?: boolean
  /** Query parameters that are kept while the user moves within the extension. */
  contextQueryKeys?: string[]
  /** Shown beside its name in links from lessons and members. */
  icon?: string
  /**
   * Set if its records belong to lessons. Each lesson then has a button that opens the extension for this
   * lesson only.
   */
  lesson?: {
    title: string
    /** Position among the buttons of a lesson. */
    place: number
    /** Matches the paths of requests that get the lesson as a parameter. Default: paths that begin with the extension's id. */
    requests?: RegExp
  }
  /** Set if it keeps records of single members, to which the member's page links. */
  member?: {
    label: string
    /** Page for employees. Without it the records open on the member's page. */
    records?: Way
    /** Page with the published results, for members and guardians. */
    results?: Way
    /** Name of these results on a member's home page. Default: `label`. */
    homeLabel?: string
    create?: { label: string; name: string; to: Way }
  }
}

const of =
  (name: string, query: LocationQueryRaw = {}): Way =>
  (member) => ({ name, query: { member, ...query } })

/**
 * Extensions by id, in the order of a member's page. The id is also the key of the centre's switch, of employees' permissions and
 * of favourites.
 */
const described = {
  assignments: {
    title: '과제 관리',
    page: 'Assignments',
    icon: 'i-lucide-list-checks',
    lesson: { title: '과제', place: 1, requests: /^\/tools\/(assignments\/|assignment-members\/$)/ },
    member: { label: '과제 제출 내역' },
  },
  'lesson-notes': {
    title: '수업 기록',
    page: 'LessonNotes',
    startInCatalog: true,
    contextQueryKeys: ['member'],
    icon: 'i-lucide-book-open-text',
    lesson: { title: '수업 기록', place: 5 },
    member: { label: '수업 기록', records: of('LessonNotes') },
  },
  portfolios: {
    title: '작품·포트폴리오',
    page: 'Portfolios',
    startInCatalog: true,
    contextQueryKeys: ['member'],
    icon: 'i-lucide-images',
    lesson: { title: '작품', place: 6 },
    member: { label: '작품·포트폴리오', records: of('Portfolios'), results: of('PortfolioResults') },
  },
  'exam-builder': {
    title: '시험·문제 출제',
    page: 'ExamBuilder',
    write: 'write',
    icon: 'i-lucide-file-question-mark',
    lesson: { title: '시험', place: 2 },
    member: {
      label: '시험·응시 이력',
      records: of('ExamBuilder'),
      results: () => ({ name: 'ExamAttempts' }),
    },
  },
  'grade-management': {
    title: '성적 관리',
    page: 'GradeManagement',
    write: 'write',
    icon: 'i-lucide-chart-column',
    lesson: { title: '성적', place: 3 },
    member: {
      label: '성적 이력',
      records: of('GradeManagement', { tab: 'members' }),
      results: of('GradeResults', { tab: 'members' }),
    },
  },
  'evaluation-sheets': {
    title: '평가표',
    page: 'EvaluationSheets',
    write: 'write',
    contextQueryKeys: ['member'],
    icon: 'i-lucide-square-check',
    lesson: { title: '평가', place: 4 },
    member: {
      label: '평가 이력',
      records: of('EvaluationSheets'),
      results: of('EvaluationResults'),
      homeLabel: '평가 결과',
      create: { label: '등록', name: '평가 등록', to: of('EvaluationForm') },
    },
  },
  'member-reports': {
    title: '회원 리포트',
    page: 'MemberReports',
    write: 'write',
    contextQueryKeys: ['member'],
    icon: 'i-lucide-file-text',
    lesson: { title: '리포트', place: 7 },
    member: {
      label: '리포트 이력',
      records: of('MemberReports'),
      results: of('MemberReportResults'),
    },
  },
  'rank-exam': {
    title: '승급심사',
    page: 'RankExams',
    path: 'rank-exams',
    icon: 'i-lucide-graduation-cap',
    member: { label: '승급심사 이력', records: of('RankExams'), results: of('RankExamResults') },
  },
  'event-participation': {
    title: '대회·행사 참가 관리',
    page: 'EventParticipation',
    write: 'write',
    icon: 'i-lucide-ticket',
    member: { label: '참가·수상 이력', records: of('EventParticipation'), results: of('EventResults') },
  },
  'document-forms': {
    title: '신청서·동의서',
    page: 'DocumentForms',
    path: 'forms',
    icon: 'i-lucide-files',
    member: { label: '신청서·동의서', records: of('DocumentForms') },
  },
  'document-certificates': {
    title: '증명서 발급',
    page: 'DocumentCertificates',
    path: 'attestations',
    icon: 'i-lucide-file-down',
    member: {
      label: '증명서 발급 내역',
      records: (person) => ({
        name: 'DocumentCertificates',
        query: { audience: 'member', person, tab: 'history' },
      }),
      create: {
        label: '발급',
        name: '증명서 발급',
        to: (person) => ({
          name: 'DocumentCertificates',
          query: { kind: 'enrollment', person, tab: 'issue' },
        }),
      },
    },
  },
  certificates: {
    title: '상장·수료증',
    page: 'Certificates',
    icon: 'i-lucide-medal',
    member: { label: '상장·수료증 이력', records: of('Certificates', { tab: 'history' }) },
  },
  homepage: { title: '홈페이지', page: 'HomepageEditor', startInCatalog: true },
  'space-booking': { title: '공간·시설 예약', page: 'SpaceBooking' },
  'seat-lockers': { title: '좌석·사물함 관리', page: 'SeatLockers' },
  inventory: { title: '물품 관리', page: 'Inventory' },
  'employment-contracts': { title: '전자 근로계약', page: 'EmploymentContracts', path: 'contracts' },
  'tournament-bracket': { title: '대진표', page: 'TournamentBrackets', path: 'tournament-brackets' },
} satisfies Record<string, Extension>

export type ExtensionId = keyof typeof described
export const extensions: Record<ExtensionId, Extension> = described
export const extensionIds = Object.keys(extensions) as ExtensionId[]

/** Returns the extension's address below the centre's. */
export const extensionPath = (id: ExtensionId) => `extensions/${extensions[id].path ?? id}`
