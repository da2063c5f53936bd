/*
 * Builds the static catalogue of tools when the module loads: one list of categories and two lists
 * of tools. For an extension, `texts` gives the category and wording, and `./extensions` gives the
 * title and page under the same id. Utilities are written out through `utility`, which fills in
 * the fields they share. Industry keys become Korean labels on the way, while category ids stay
 * ids. `productCatalog` keeps extensions and utilities apart, so code that needs both has to join
 * the lists.
 */
import { extensions as described, type ExtensionId } from './extensions'

/** The registry of the optional tools: extensions that a centre switches on, and utilities that work for anyone. */
export interface ToolDescriptor {
  /** Also the key of the centre's switch, the staff permission and the favourites. */
  id: string
  /**
   * Set for utilities and absent from extensions, so it tells the two apart in a joined list.
   */
  kind?: 'utility'
  /**
   * The id of an entry in `categories`. The type is a plain string, so a misspelt id still
   * compiles.
   */
  category: string
  /**
   * Both builders below put exactly one id in it, the same as `category`.
   */
  categoryIds: string[]
  /**
   * Labels from `INDUSTRIES`, not its keys: `rank-exam` gets `['무도']`. The list is empty for
   * utilities.
   */
  industries: string[]
  /**
   * Utilities fill in this and `shortDescription`; the extensions built below have neither, so
   * code that shows both kinds must cope without them.
   */
  icon?: string
  title: string
  shortDescription?: string
  description: string
  keywords: string[]
  /** Describes the functions that end when a centre stops using the tool. */
  whenStopped?: string
  /** Null while the tool is only planned. */
  routeName: string | null
  /**
   * Derived from the id of a utility, for example `/utilities/timer`. Extensions have only a
   * `routeName`.
   */
  path?: string
  status: 'ready' | 'coming-soon'
}

/**
 * `category` and `categoryIds` refer to these ids. A renamed id must also be changed in `texts`
 * and in `utility`, because neither is checked against this list.
 */
const categories = [
  { id: 'learning', label: '수업 기능', icon: 'i-lucide-graduation-cap' },
  { id: 'events', label: '심사·행사', icon: 'i-lucide-medal' },
  { id: 'documents', label: '문서·발급', icon: 'i-lucide-files' },
  { id: 'operation', label: '기관 운영', icon: 'i-lucide-building-2' },
]

/**
 * `texts` uses the keys, but the finished descriptors contain the labels. Changing a label
 * therefore changes the values in `industries` too.
 */
const INDUSTRIES = {
  operation: '공통 운영',
  martial: '무도',
  music: '피아노·음악',
  art: '미술',
  study: '입시·학습',
  sports: '스포츠센터',
  language: '영어·어학',
}
/**
 * Limits `industries` in `texts` to the keys above, so that a misspelt key fails type checking
 * instead of becoming an `undefined` label.
 */
type Industry = keyof typeof INDUSTRIES
/**
 * Includes `operation`, so a tool with `ALL` carries all seven labels, and an industry added above
 * joins these tools by itself. The cast is needed because `Object.keys` returns plain strings.
 */
const ALL = Object.keys(INDUSTRIES) as Industry[]

/** Texts of the extensions in the catalogue, in its order. */
const texts: Record<
  ExtensionId,
  Pick<ToolDescriptor, 'category' | 'description' | 'whenStopped'> & {
    /**
     * When left out, it becomes `['operation']`, which is the single label '공통 운영' and not every
     * industry. A tool for every industry has to name `ALL`.
     */
    industries?: Industry[]
    keywords?: string[]
  }
> = {
  assignments: {
    category: 'learning',
    description: '수업이나 대상자에게 과제를 배정하고 제출 현황을 확인해요.',
    whenStopped: '수업의 과제 메뉴와 과제 등록·제출이 중단됩니다.',
  },
  'lesson-notes': {
    category: 'learning',
    industries: ALL,
    description: '회원별로 오늘 배운 내용과 다음 목표를 적고, 진도와 연습 기록을 이어서 확인해요.',
    keywords: [
      '레슨·연습 기록',
      '레슨 기록',
      '레슨 관리',
      '진도 관리',
      '교재',
      '레슨곡',
      '훈련일지',
      '실습일지',
      '연습 시간',
    ],
  },
  portfolios: {
    category: 'learning',
    industries: ALL,
    description:
      '사진·영상·파일과 과제 결과물을 회원별로 보관하고, 작품 모아보기부터 회원·보호자 공개까지 이어가요.',
    keywords: ['작품 관리', '미술 작품', '연주 영상', '미용 실습', '코딩 프로젝트', '결과물 보관'],
  },
  homepage: {
    category: 'operation',
    description: '기관 소개·프로그램·사진으로 홈페이지를 만들고, 공개·주소·방문 통계와 상담 문의를 관리해요.',
    whenStopped:
      '방문자에게 홈페이지와 사진이 보이지 않으며 새 문의 접수가 중단됩니다. 기존 주소와 접수된 상담은 유지됩니다.',
  },
  'space-booking': {
    category: 'operation',
    description: '강의실·연습실·코트·상담실의 시간별 예약과 취소를 관리하고, 중복 예약을 방지해요.',
    whenStopped: '도구 접근이 중단됩니다. 등록된 예약은 자동으로 취소되지 않습니다.',
  },
  'seat-lockers': {
    category: 'operation',
    industries: ALL,
    description: '좌석·사물함을 등록하고, 회원 배정·사용 기간과 이동·반납 이력을 관리해요.',
    whenStopped: '도구 접근이 중단됩니다. 기존 회원 배정은 자동으로 반납되지 않습니다.',
  },
  inventory: {
    category: 'operation',
    description: '비품·교구·교재·소모품의 재고를 확인하고, 입고·사용·지급부터 대여·반납까지 기록해요.',
    whenStopped: '도구 접근이 중단됩니다. 기존 지급·대여 기록과 재고는 유지됩니다.',
  },
  'document-forms': {
    category: 'documents',
    description: '모바일로 작성과 서명을 받고, 제출 확인부터 회원 등록·문서 보관까지 이어가요.',
    whenStopped: '직원의 도구 접근과 작성 링크가 중단됩니다.',
  },
  'document-certificates': {
    category: 'documents',
    description: '회원 재원·교육비 납입·직원 재직증명서를 확인하고, PDF와 발급 이력을 보관해요.',
  },
  'employment-contracts': {
    category: 'documents',
    description: '준비한 계약서에 직원과 전자서명하고, 양측이 완료본을 내려받아 보관해요.',
    whenStopped:
      '새 계약 작성과 진행 중인 서명이 중단됩니다. 완료된 계약의 당사자는 기존 원본을 계속 내려받을 수 있습니다.',
  },
  certificates: {
    category: 'documents',
    description: '양식과 대상자를 선택해 발급하고, PDF 출력부터 재발급 이력까지 관리해요.',
  },
  'rank-exam': {
    category: 'events',
    industries: ['martial'],
    description: '무도 종목의 승급심사를 준비하고, 채점부터 급수 태그 변경·결과 안내까지 진행해요.',
    whenStopped: '새 심사와 채점이 중단됩니다. 보호자에게 이미 공개한 결과는 유지됩니다.',
  },
  'tournament-bracket': {
    category: 'events',
    description: '참가자나 팀 이름으로 대진표를 만들고, 승자 선택부터 경기 결과 출력까지 진행해요.',
  },
  'evaluation-sheets': {
    category: 'learning',
    description: '회원별 점수·단계·의견을 기록하고, 이전 평가 비교부터 결과 출력·공개까지 관리해요.',
    whenStopped: '새 평가와 작성이 중단됩니다. 회원·보호자에게 이미 공개한 결과는 유지됩니다.',
  },
  'event-participation': {
    category: 'events',
    industries: ['operation', 'music', 'art', 'martial', 'sports'],
    description: '대회·콩쿠르·전시의 참가 준비부터 결과·수상 이력과 안내까지 관리해요.',
  },
  'grade-management': {
    category: 'learning',
    industries: ['study', 'language'],
    description: '시험 점수와 등급을 빠르게 입력하고, 과목별 성적 변화부터 성적표 공개·출력까지 관리해요.',
    whenStopped:
      '새 시험과 성적 입력·정정·공개 작업이 중단됩니다. 회원·보호자에게 이미 공개한 성적은 유지됩니다.',
  },
  'exam-builder': {
    category: 'learning',
    industries: ['study', 'language', 'music'],
    description:
      '문제 작성부터 온라인 응시·시험지 인쇄·채점·결과 공개·성적 반영까지 이어가요. 채점이 확정된 누적 오답과 단원별 결과를 보고, 필요한 문제로 보충시험 초안을 만들어요.',
    keywords: ['오답', '누적 오답', '단원별 결과', '보충시험'],
    whenStopped:
      '새 시험과 새 응시가 중단됩니다. 이미 시작한 응시는 정해진 마감 시각까지 저장·제출할 수 있고 공개 결과는 유지됩니다.',
  },
  'member-reports': {
    category: 'learning',
    description:
      '기간과 회원을 선택해 출결·과제·성적·평가를 모으고, 총평 작성부터 공개·PDF 출력까지 이어가요.',
    whenStopped:
      '새 리포트와 작성·정정·공개 작업이 중단됩니다. 회원·보호자에게 이미 공개한 리포트는 유지됩니다.',
  },
}
/**
 * The result follows the order in which `texts` is written, so moving an entry there moves the
 * tool. The `Record` type of `texts` demands an entry for each `ExtensionId`, so none can be
 * forgotten.
 */
const extensions = Object.entries(texts).map(([id, text]): ToolDescriptor => {
  // `Object.entries` widens the keys to `string`. The cast holds because `texts` is written as a
  // literal with only extension ids as keys.
  const { title, page } = described[id as ExtensionId]
  const { category, industries = ['operation'], keywords = [] } = text
  // The spread has to come first, so that the finished lists replace the raw ones:
  // `grade-management` enters with `['study', 'language']` and leaves with `['입시·학습', '영어·어학']`.
  // `whenStopped` passes through the spread and stays absent where `texts` has none.
  return {
    ...text,
    id,
    categoryIds: [category],
    industries: industries.map((key) => INDUSTRIES[key]),
    title,
    keywords,
    routeName: page,
    status: 'ready',
  }
})

/**
 * Fills in what the utilities share and derives `path` from `id`, so a changed id also changes the
 * address. All arguments but the last are strings, so the type checker doesn't notice two that are
 * swapped.
 */
function utility(
  id: string,
  title: string,
  shortDescription: string,
  icon: string,
  routeName: string,
  description: string,
  keywords: string[],
) {
  // `satisfies` checks the shape without widening it to `ToolDescriptor`, so `icon`, `path` and
  // `shortDescription` stay required in the returned type.
  return {
    id,
    kind: 'utility',
    category: 'operation',
    categoryIds: ['operation'],
    industries: [],
    icon,
    title,
    shortDescription,
    description,
    keywords,
    routeName,
    path: `/utilities/${id}`,
    status: 'ready',
  } as const satisfies ToolDescriptor
}

const utilities = [
  utility(
    'match-scoreboard',
    '경기 점수판',
    '점수·시간을 전광판에 표시',
    'i-lucide-medal',
    'MatchScoreboard',
    '키보드로 점수·경고·시간을 조작하고, 전광판으로 보여줍니다. 경기 내용은 저장하지 않습니다.',
    ['경기 채점', '겨루기', '채점 프로그램', '스코어보드', '스포츠', '태권도', '전광판', '점수', '라운드'],
  ),
  utility(
    'pdf-organizer',
    'PDF 정리',
    '합치기·페이지 정리·사진을 PDF로',
    'i-lucide-files',
    'PdfOrganizer',
    'PDF를 합치거나 필요한 페이지를 고르고, 사진을 PDF로 저장합니다.',
    [
      'PDF 합치기',
      'PDF 병합',
      '페이지 추출',
      'PDF 나누기',
      'PDF 회전',
      '페이지 순서',
      'PDF 페이지 삭제',
      'PDF 페이지 제거',
      '사진을 PDF로',
      '사진 PDF',
      '이미지 PDF',
      '이미지를 PDF로',
      'JPG PDF',
      'PNG PDF',
    ],
  ),
  utility(
    'random-draw',
    '추첨',
    '이름·번호로 무작위 뽑기',
    'i-lucide-shuffle',
    'RandomDraw',
    '이름이나 번호로 발표자·당첨자를 뽑고, 결과를 전체 화면으로 보여줍니다.',
    ['뽑기', '번호 뽑기', '이름 뽑기', '이름 추첨', '번호 추첨', '발표 순서', '경품', '랜덤'],
  ),
  utility(
    'group-maker',
    '조 편성',
    '명단을 원하는 조로 나누기',
    'i-lucide-users',
    'GroupMaker',
    '명단을 붙여넣고 조 수나 조별 인원에 맞춰 고르게 나눕니다. 결과를 복사·인쇄하거나 전체 화면으로 보여줍니다.',
    ['조편성', '팀 나누기', '모둠', '모둠 나누기', '짝', '반 나누기', '팀 편성', '랜덤 조', '그룹'],
  ),
  utility(
    'timer',
    '타이머',
    '카운트다운·스톱워치',
    'i-lucide-timer',
    'UtilityTimer',
    '수업·발표·쉬는 시간을 카운트다운이나 스톱워치로 측정하고 전체 화면으로 보여줍니다.',
    ['시간 측정', '카운트다운', '스톱워치', '초시계', '시간 재기', '발표 시간', '쉬는 시간'],
  ),
  utility(
    'photo-editor',
    '사진 편집',
    '자르기·회전·크기·용량 조절',
    'i-lucide-image-plus',
    'PhotoEditor',
    '사진을 자르고 회전하거나 크기·용량을 조절한 뒤 미리보고 다운로드합니다.',
    [
      '사진 자르기',
      '이미지 편집',
      '사진 회전',
      '사진 크기',
      '용량 줄이기',
      '사진 용량 줄이기',
      '이미지 용량 줄이기',
      '이미지 압축',
      'JPG',
      'PNG',
      'WebP',
    ],
  ),
  utility(
    'link-qr',
    '링크 QR 만들기',
    '링크를 QR 이미지로 만들기',
    'i-lucide-qr-code',
    'LinkQr',
    '홈페이지·신청 페이지 주소를 QR로 만들고 PNG로 저장하거나 안내문으로 인쇄합니다.',
    ['QR 코드', '큐알', '큐알코드', '링크 QR', '주소 QR', 'URL', 'QR 만들기', '신청 QR'],
  ),
]
/**
 * Taken from the values instead of `ToolDescriptor`, so code that handles utilities needn't check
 * `icon` or `path` for `undefined`.
 */
export type UtilityDescriptor = (typeof utilities)[number]

export const productCatalog = { categories, extensions, utilities }
