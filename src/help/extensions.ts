/*
 * Holds the Korean help texts for the extensions category as plain data, keyed by article ID.
 * articles.ts spreads this object together with those of the other categories, then joins each
 * text to its directory entry by ID. Category, roles and screens therefore come from the
 * directory, and the words, steps, diagrams and images come from here. Some texts contain the
 * marker "{member}", which applyHelpMemberTitle replaces with the centre's own word, so they must
 * pass through it before they are shown. The type import disappears when compiled, so loading
 * these texts does not load the types module.
 */
import type { HelpTexts } from './types'

/**
 * The order of the keys has no effect on display, because helpArticles follows the directory. An
 * article may leave out tips or images and gets the empty arrays from articles.ts; one that sets
 * them, like "extension-grades", replaces those defaults, since its text is spread last. For the
 * same reason, a roles or category field added here would override the directory. relatedIds may
 * cross categories, as "extension-start" does with "core-staff-permissions" and "utility-start".
 * Inserting or moving a step can require a new afterStep: in "extension-evaluations" the value 2
 * fits the second step, about writing, when counting from one.
 */
export const extensionArticles: HelpTexts<'extensions'> = {
  'extension-start': {
    title: '확장기능 시작하기',
    summary: '필요한 기능만 골라 켜고, 쓰지 않으면 끕니다.',
    displaySummary: '켜도 끄도 기록은 그대로 남습니다.',
    keywords: [
      '확장기능',
      '도구',
      '추가 기능',
      '사용 시작',
      '사용 중단',
      '즐겨찾기',
      '켜기',
      '끄기',
      '검색',
      '권한',
    ],
    steps: [
      {
        title: '필요한 기능을 찾으세요',
        text: '메뉴의 ‘확장기능’에서 이름이나 하고 싶은 일을 검색하세요. 수업 기능, 심사·행사, 문서·발급, 기관 운영으로 나누어 볼 수도 있습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-graduation-cap', title: '수업 기능', text: '과제, 평가, 성적' },
            { icon: 'i-lucide-files', title: '문서·발급', text: '신청서, 증명서' },
            { icon: 'i-lucide-building-2', title: '기관 운영', text: '시설, 물품' },
          ],
        },
      },
      {
        title: '‘사용 시작’을 누르세요',
        text: '관리자가 시작하면 교육기관 전체에서 쓸 수 있습니다. 직원에게는 직원 상세의 ‘권한’ 탭에서 따로 허용하세요.',
        notes: ['카드 메뉴에서 ‘사용 중단’을 눌러도 자료와 설정은 지워지지 않습니다.'],
      },
    ],
    tips: ['자주 쓰는 기능은 카드 메뉴의 ‘즐겨찾기 등록’을 눌러 두면 대시보드에 나옵니다.'],
    relatedIds: ['core-staff-permissions', 'lesson-extensions', 'utility-start'],
    images: [
      {
        src: '/help/extensions.jpg',
        alt: '확장기능 목록',
        caption: '카드를 누르면 기능이 열립니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/extensions/ExtensionsList.vue', 'src/extensions/shared/ToolsCatalog.vue'],
  },
  'lesson-extensions': {
    title: '수업에서 확장기능 열기',
    summary: '수업마다 과제, 수업 기록, 평가 같은 학습 기능을 바로 엽니다.',
    displaySummary: '수업에서 열면 그 수업의 기록만 보입니다.',
    keywords: ['학습 기능', '수업 메뉴', '과제', '수업 기록', '평가', '성적', '시험', '수업 기능 설정'],
    steps: [
      {
        title: '수업에 보일 기능을 고르세요',
        text: '수업 카드의 ‘수업 기능 설정’을 누르고 쓸 학습 기능을 선택해 저장하세요. 교육기관에서 쓰지 않던 기능을 선택하면 사용도 함께 시작됩니다.',
        notes: ['선택을 해제하면 이 수업의 메뉴만 숨기고 기록은 그대로 둡니다.'],
      },
      {
        title: '수업의 학습 기능에서 여세요',
        text: '수업에서 연 화면은 그 수업의 기록만 보여 줍니다. 전체를 보려면 ‘필터’에서 수업을 ‘전체 수업’으로 바꾸세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-notebook-pen', title: '수업에서 열기', text: '그 수업만' },
            { icon: 'i-lucide-layers', title: '확장기능에서 열기', text: '모든 수업' },
          ],
        },
      },
    ],
    relatedIds: ['extension-start', 'core-lessons', 'extension-assignments'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/lesson/LessonFeatureSettingsModal.vue'],
  },
  'extension-assignments': {
    title: '과제 내고 확인하기',
    summary: '수업이나 사람을 골라 과제를 내고 누가 제출했는지 확인합니다.',
    displaySummary: '아직 내지 않은 사람에게만 문자를 보낼 수 있습니다.',
    keywords: [
      '과제',
      '숙제',
      '제출',
      '미제출',
      '마감',
      '첨부',
      '파일',
      '영상',
      '검사',
      '학부모',
      '과제 등록',
    ],
    steps: [
      {
        title: '과제를 등록하세요',
        text: '‘과제 등록’을 누르고 수업과 대상, 과제명과 마감을 정하세요. 여러 수업을 고르면 수업마다 하나씩 만들어집니다.',
        notes: ['파일을 받으려면 환경 설정에서 구글 드라이브를 연동하세요.'],
      },
      {
        title: '제출 현황을 확인하세요',
        text: '과제를 열면 이름마다 제출 완료, 지각 제출, 미제출이 나오고, 제출한 글과 파일도 함께 보입니다. ‘제출’을 눌러 대신 제출할 수도 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-notebook-pen', title: '과제 등록' },
            { icon: 'i-lucide-upload', title: '제출', text: '글이나 파일' },
            { icon: 'i-lucide-check-check', title: '확인' },
          ],
          note: '과제명을 누르면 이름마다 제출 상태가 나옵니다.',
        },
      },
      {
        title: '미제출자에게 알리세요',
        text: '과제에서 ‘미제출’ 인원이 적힌 선택 버튼을 누르고, ‘일괄 처리’의 ‘문자 보내기’를 누르세요. 누를 때까지 내지 않은 사람만 선택됩니다.',
      },
    ],
    relatedIds: ['lesson-extensions', 'core-member-portal', 'extension-portfolios'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/assignments/'],
  },
  'extension-lesson-notes': {
    title: '수업 기록',
    summary: '오늘 배운 내용과 다음 목표를 한 사람씩 적어 다음 수업으로 이어갑니다.',
    displaySummary: '지난 기록을 불러와 이어 쓰면 빠릅니다.',
    keywords: ['수업 기록', '레슨 기록', '진도', '일지', '연습', '목표', '교재', '코멘트', '선생님'],
    steps: [
      {
        title: '오늘의 수업을 적으세요',
        text: '‘수업 기록 등록’에서 대상과 날짜를 고르고 배운 내용과 다음 목표를 적으세요. 연습한 시간과 작품도 함께 남길 수 있습니다.',
      },
      {
        title: '지난 기록에서 이어 쓰세요',
        text: '기록 화면의 ‘다음 기록 등록’이나 등록 화면의 ‘이전 기록 불러오기’를 누르면 지난 내용이 채워집니다. 바뀐 부분만 고치세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-book-open', title: '이전 기록' },
            { icon: 'i-lucide-pencil', title: '바뀐 부분 수정' },
            { icon: 'i-lucide-check', title: '오늘 기록' },
          ],
          note: '‘다음 기록 등록’이나 ‘이전 기록 불러오기’를 누르세요.',
        },
        notes: ['수업 기록은 보호자에게 공개되지 않습니다.'],
      },
    ],
    relatedIds: ['extension-portfolios', 'extension-reports', 'lesson-extensions'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/lesson-notes/'],
  },
  'extension-portfolios': {
    title: '작품·포트폴리오',
    summary: '사진, 영상, 파일로 남긴 작품을 한 사람씩 모으고 원할 때 공개합니다.',
    displaySummary: '공개하기 전에는 교육기관에서만 보입니다.',
    keywords: ['작품', '포트폴리오', '사진', '영상', '연주', '그림', '결과물', '공개', '보관'],
    steps: [
      {
        title: '작품을 등록하세요',
        text: '‘작품 등록’에서 대상을 고르고 제목과 날짜를 적은 다음 파일이나 링크를 더하세요. 제출한 과제의 파일을 그대로 가져올 수도 있습니다.',
      },
      {
        title: '준비되면 공개하세요',
        text: '작품을 열고 공개하면 연결된 {member}·보호자 계정에서 볼 수 있습니다. ‘공개 해제’를 누르면 다시 숨겨집니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-eye-off', title: '비공개', text: '교육기관만' },
            { icon: 'i-lucide-eye', title: '공개', text: '보호자까지' },
          ],
        },
        notes: ['공개한 작품을 고치려면 먼저 공개를 해제하세요.'],
      },
    ],
    relatedIds: ['extension-assignments', 'extension-lesson-notes', 'member-extension-results'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/portfolios/'],
  },
  'extension-homepage': {
    title: '홈페이지 만들기',
    summary: '교육기관 소개와 프로그램, 사진을 채워 홈페이지를 공개합니다.',
    displaySummary: '저장한 내용은 ‘홈페이지에 반영’을 눌러야 방문자에게 보입니다.',
    keywords: [
      '홈페이지',
      '웹사이트',
      '소개',
      '도메인',
      '주소',
      '공개',
      '사진',
      '상담 문의',
      '방문 통계',
      '검색',
    ],
    steps: [
      {
        title: '주소를 정하고 시작하세요',
        text: '확장기능에서 홈페이지 사용을 시작하고 주소로 쓸 이름을 정하세요. 이미 쓰는 이름이면 다른 이름을 고르면 됩니다.',
      },
      {
        title: '내용을 채우고 미리 보세요',
        text: '소개, 프로그램, 선생님, 사진처럼 필요한 칸만 채우세요. 미리보기에서 컴퓨터와 휴대폰 화면을 확인할 수 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-pencil', title: '작성', text: '저장' },
            { icon: 'i-lucide-eye', title: '미리보기' },
            { icon: 'i-lucide-globe', title: '공개' },
          ],
        },
      },
      {
        title: '공개하고 알리세요',
        text: '‘공개 전환’을 누르면 누구나 볼 수 있습니다. 주소를 복사하거나 QR 코드로 저장해 전단지에 넣으세요. 잘못 공개했다면 ‘홈페이지 설정’에서 ‘직전 공개본 복구’를 누르세요.',
      },
    ],
    relatedIds: ['extension-start', 'utility-link-qr'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/homepage/'],
  },
  'extension-space-booking': {
    title: '공간·시설 예약',
    summary: '강의실, 연습실, 코트의 예약을 시간표로 보고 겹치지 않게 관리합니다.',
    displaySummary: '이미 예약된 시간은 고를 수 없습니다.',
    keywords: ['공간', '시설', '강의실', '연습실', '코트', '대관', '예약', '반복', '중복', '취소'],
    steps: [
      {
        title: '공간을 등록하세요',
        text: '관리자는 ‘공간 관리’에서 이름과 요일별 운영 시간을 정하세요. ‘추가 설정’에서 정리시간을 넣으면 예약 사이가 자동으로 비워집니다.',
      },
      {
        title: '빈 시간을 눌러 예약하세요',
        text: '‘예약 현황’에서 빈 시간을 누르고 누가 쓰는지 적으세요. 매주 쓰는 공간은 요일과 끝나는 날을 정해 한 번에 예약합니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-door-open', title: '공간 선택' },
            { icon: 'i-lucide-clock', title: '빈 시간' },
            { icon: 'i-lucide-calendar-check', title: '예약' },
          ],
          note: '‘예약 현황’에서 빈 시간을 누르세요.',
        },
        notes: [
          '반복 예약을 바꿀 때는 그날만 바꿀지 이후를 모두 바꿀지 고르세요.',
          '수업과 점검은 ‘사용 불가’로 등록하세요.',
        ],
      },
    ],
    relatedIds: ['core-schedule', 'extension-seat-lockers'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/space-booking/'],
  },
  'extension-seat-lockers': {
    title: '좌석·사물함 관리',
    summary: '번호가 있는 좌석과 사물함을 누가 언제까지 쓰는지 관리합니다.',
    displaySummary: '번호를 누르면 배정하고, 연장하고, 반납할 수 있습니다.',
    keywords: ['좌석', '사물함', '락커', '독서실', '배정', '이동', '반납', '연장', '번호'],
    steps: [
      {
        title: '번호를 한꺼번에 등록하세요',
        text: '목록 위의 등록 단추를 누르고 위치와 시작 번호, 개수를 정하세요. 번호 앞 글자도 붙일 수 있습니다.',
      },
      {
        title: '번호를 눌러 배정하세요',
        text: '비어 있는 번호를 누르고 ‘{member} 배정’에서 이름과 기간을 고르세요. 끝날 때가 된 번호는 따로 표시됩니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-calendar-plus', title: '기간 연장' },
            { icon: 'i-lucide-repeat', title: '번호 이동' },
            { icon: 'i-lucide-undo-2', title: '반납 처리' },
          ],
          note: '비어 있는 번호에서는 ‘{member} 배정’을 누르세요.',
        },
        notes: ['기간이 지나도 반납하기 전까지는 사용 중으로 남습니다.'],
      },
    ],
    relatedIds: ['extension-space-booking', 'extension-inventory'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/seat-lockers/'],
  },
  'extension-inventory': {
    title: '물품 관리',
    summary: '교재, 교구, 소모품의 재고를 기록하고 빌려준 물품을 돌려받습니다.',
    displaySummary: '수량은 직접 고치지 않고 입고와 사용으로 기록합니다.',
    keywords: [
      '물품',
      '재고',
      '비품',
      '교재',
      '교구',
      '도복',
      '입고',
      '지급',
      '대여',
      '반납',
      '분실',
      '실사',
      '판매',
      '교복',
    ],
    steps: [
      {
        title: '가진 물품을 등록하세요',
        text: '‘물품 등록’에서 이름과 단위, 지금 가진 수량과 보관 위치를 적으세요. 최소 재고를 정하면 부족할 때 표시됩니다.',
        notes: ['물품이 많다면 ‘엑셀 업로드’로 한 번에 등록하세요.'],
      },
      {
        title: '나가고 들어온 수량을 기록하세요',
        text: '물품을 열고 할 일을 고르세요. 돌려받지 않을 물품은 지급, 돌려받을 물품은 대여로 기록합니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-package', title: '지급', text: '돌려받지 않음' },
            { icon: 'i-lucide-refresh-cw', title: '대여', text: '반납 예정일' },
            { icon: 'i-lucide-boxes', title: '입고·사용', text: '수량 변경' },
          ],
        },
        notes: ['잘못 기록했다면 ‘전체 이력’에서 ‘입력 취소’를 누르세요.'],
      },
      {
        title: '빌려준 물품을 돌려받으세요',
        text: '‘지급·대여’에서 받은 사람을 찾아 ‘반납’을 누르고, 돌려받은 수량과 그중 쓸 수 없는 수량을 적으세요.',
      },
    ],
    relatedIds: ['extension-seat-lockers', 'core-staff'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/inventory/'],
  },
  'extension-document-forms': {
    title: '신청서·동의서 받기',
    summary: '링크를 보내 가입 신청서와 동의서를 받고, 서명까지 보관합니다.',
    displaySummary: '보호자는 로그인하지 않고 휴대폰에서 작성합니다.',
    keywords: [
      '신청서',
      '동의서',
      '가입 신청서',
      '서명',
      '입회원서',
      '개인정보',
      '양식',
      '링크',
      '제출',
      '종이 없이',
    ],
    steps: [
      {
        title: '양식을 확인하세요',
        text: '‘양식 관리’에서 쓸 양식을 열고 입력 항목과 동의 문구를 교육기관에 맞게 고치세요. 다 읽어 보았으면 맨 아래 확인란에 표시하고 저장해야 보낼 수 있습니다.',
        notes: [
          '처음이라면 ‘개인정보 동의 예시 넣기’로 시작해 [작성: …] 부분만 채우세요.',
          '고친 내용은 다음에 보내는 요청부터 적용됩니다.',
        ],
      },
      {
        title: '링크를 만들어 전달하세요',
        text: '‘작성 요청’에서 받는 사람과 기한을 정하면 링크가 만들어집니다. 복사하거나 문자로 보내세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-link-2', title: '링크 전달' },
            { icon: 'i-lucide-pen-line', title: '작성과 서명' },
            { icon: 'i-lucide-user-check', title: '확인과 등록' },
          ],
          note: '‘작성 요청’을 누르면 보낼 링크가 만들어집니다.',
        },
      },
      {
        title: '제출한 내용을 확인하세요',
        text: '신청서가 제출되면 내용을 읽고 새로 등록하거나 기존 기록에 연결하세요. 동의서는 제출 즉시 보관됩니다. 서명한 원본은 PDF로 내려받을 수 있습니다.',
        notes: ['빠진 것이 있으면 ‘수정 요청’을 누르세요. 이전 링크는 멈추므로 새 링크를 전달해야 합니다.'],
      },
    ],
    relatedIds: ['core-prospects', 'core-member-form', 'extension-document-certificates'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/documents/'],
  },
  'extension-document-certificates': {
    title: '증명서 발급',
    summary: '재원증명서, 교육비 납입증명서, 재직증명서를 PDF로 발급합니다.',
    displaySummary: '기록에 있는 내용으로 만들어지므로 다시 적지 않아도 됩니다.',
    keywords: [
      '증명서',
      '재원증명서',
      '납입증명서',
      '교육비',
      '재직증명서',
      '발급',
      '연말정산',
      'PDF',
      '무효',
      '영수증',
      '출력',
      '납부 확인',
    ],
    steps: [
      {
        title: '발급 기관 정보를 먼저 채우세요',
        text: '처음 발급하기 전에 ‘증명서 발급 설정’에서 센터 이름과 대표자, 주소를 적으세요. 도장은 출력한 뒤 찍습니다.',
      },
      {
        title: '종류와 대상을 고르고 확인하세요',
        text: '증명서 종류와 이름, 용도와 기간을 고르면 미리보기가 나옵니다. 내용이 맞으면 발급하고 PDF를 저장하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-graduation-cap', title: '재원증명서' },
            { icon: 'i-lucide-receipt', title: '납입증명서', text: '기간 선택' },
            { icon: 'i-lucide-briefcase', title: '재직증명서', text: '직원' },
          ],
        },
        notes: ['발급한 증명서는 고칠 수 없습니다. 잘못 발급했다면 사유를 적어 취소하고 다시 발급하세요.'],
      },
    ],
    relatedIds: ['extension-certificates', 'core-payments', 'core-staff'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/attestations/'],
  },
  'extension-employment-contracts': {
    title: '전자 근로계약',
    summary: '근로계약서 PDF를 올리고 사업주와 직원이 전자로 서명합니다.',
    displaySummary: '양쪽이 서명하면 같은 완료본을 함께 보관합니다.',
    keywords: ['근로계약', '계약서', '서명', '전자 서명', '직원', '채용', '알바', '고용노동부', 'PDF'],
    steps: [
      {
        title: '계약서를 올리고 먼저 서명하세요',
        text: '‘계약 등록’에서 직원과 서명할 계정을 고르고 PDF를 첨부하세요. 모든 쪽을 확인하고 사업주 측이 서명하면 직원에게 보낼 링크가 만들어집니다.',
        notes: [
          '링크는 자동으로 발송되지 않습니다. 복사해서 직접 전달하세요.',
          '계약서가 없다면 ‘근로계약서 샘플 받기 · DOCX’로 빈 양식을 받아 작성하세요.',
        ],
      },
      {
        title: '직원이 확인하고 서명합니다',
        text: '직원은 자기 계정으로 로그인해 ‘내 근로계약’에서 모든 쪽을 열어 본 다음 서명하거나 거절합니다. 체결한 계약은 고칠 수 없으니 내용이 바뀌면 새 계약을 등록하세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-upload', title: 'PDF 등록' },
            { icon: 'i-lucide-pen-line', title: '사업주 서명' },
            { icon: 'i-lucide-signature', title: '직원 서명' },
          ],
        },
      },
    ],
    relatedIds: ['core-staff', 'extension-document-certificates'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/contracts/'],
  },
  'extension-certificates': {
    title: '상장·수료증',
    summary: '상장과 수료증을 꾸며 여러 명에게 한 번에 발급합니다.',
    displaySummary: '예시로 시작해 문구와 이름만 바꾸세요.',
    keywords: ['상장', '수료증', '표창', '임명장', '인쇄', '양식', '로고', '직인', '발급', '시상'],
    steps: [
      {
        title: '문구와 디자인을 정하세요',
        text: '‘문구 예시’나 저장한 양식에서 시작해 제목과 본문을 고치세요. 로고와 직인, 용지는 아래에서 정하고 ‘PDF 미리보기’로 인쇄될 모습을 확인하세요.',
        notes: [
          '테두리가 인쇄된 상장 용지를 쓴다면 먼저 한 장을 시험 출력해 위치를 맞추세요.',
          '작성한 내용은 자동으로 저장됩니다. 나중에 ‘임시 저장’에서 이어서 작성하세요.',
        ],
      },
      {
        title: '받을 사람을 고르고 발급하세요',
        text: '{member} 목록에서 찾아 더하고, 명단에 없는 사람은 이름을 한 줄에 하나씩 적으세요. 위에서부터 순서대로 인쇄됩니다. 사람마다 다른 상 이름이나 급수는 마지막 단계에서 적을 수 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-award', title: '내용과 디자인' },
            { icon: 'i-lucide-users', title: '받을 사람' },
            { icon: 'i-lucide-printer', title: '발급과 인쇄' },
          ],
        },
      },
      {
        title: '발급한 상장은 내역에서 찾으세요',
        text: 'PDF를 다시 받거나, 이름이 틀렸다면 ‘정정 발급’으로 다시 발급하세요. 취소한 상장도 이유와 함께 내역에 남습니다.',
        notes: [
          '발급 중에 창이 닫혔다면 ‘임시 저장’에서 다시 열어 확인하세요. 같은 상장이 두 번 발급되지 않습니다.',
        ],
      },
    ],
    relatedIds: ['extension-events', 'extension-rank-exams', 'extension-document-certificates'],
    verifiedAt: '2026-12-31',
    sourceFiles: ['src/extensions/certificates/'],
  },
  'extension-rank-exams': {
    title: '승급심사',
    summary: '심사 대상을 정하고 채점한 다음, 합격하면 급수를 자동으로 바꿉니다.',
    displaySummary: '대상자, 채점, 결과의 세 단계로 진행합니다.',
    keywords: ['승급', '심사', '급수', '띠', '단', '채점', '평가표', '합격', '재심사', '합격증'],
    steps: [
      {
        title: '급수 체계와 평가표를 준비하세요',
        text: '‘승급심사 설정’에서 급수로 쓸 태그의 순서를 정하고, ‘평가표’에서 채점 항목을 만드세요. 예시로 시작할 수도 있습니다.',
      },
      {
        title: '심사를 등록하고 채점하세요',
        text: '대상자를 더하고 목표 급수와 심사위원을 확인한 다음 채점을 시작하세요. 시작한 뒤에는 평가표와 목표 급수를 바꿀 수 없습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-users', title: '대상자' },
            { icon: 'i-lucide-clipboard-list', title: '채점' },
            { icon: 'i-lucide-medal', title: '결과·안내' },
          ],
        },
      },
      {
        title: '결과를 확정하고 알리세요',
        text: '합격을 확정하면 급수 태그가 다음 급수로 바뀝니다. 결과를 공개하고 보호자에게 알린 다음, 합격증을 인쇄하세요.',
        notes: ['확정한 결과를 고치려면 사유가 필요합니다.'],
      },
    ],
    relatedIds: ['extension-certificates', 'extension-evaluations', 'member-extension-results'],
    verifiedAt: '2026-12-31',
    sourceFiles: ['src/extensions/rank-exams/'],
  },
  'extension-tournament': {
    title: '대진표',
    summary: '참가자를 입력해 한 번 지면 탈락하는 대진표를 만들고 경기 결과를 기록합니다.',
    displaySummary: '승자를 누르면 다음 경기로 올라갑니다.',
    keywords: [
      '대진표',
      '토너먼트',
      '경기',
      '대회',
      '추첨',
      '부전승',
      '우승',
      '팀전',
      '겨루기',
      '출력',
      '인쇄',
    ],
    steps: [
      {
        title: '참가자를 입력하세요',
        text: '한 줄에 한 명이나 한 팀씩 적거나 {member} 목록에서 고르세요. 2명부터 128명까지 할 수 있습니다.',
        notes: ['소속을 함께 적으면 이름 옆 괄호에 나옵니다. 스프레드시트의 두 칸을 붙여넣어도 됩니다.'],
      },
      {
        title: '대진을 확인하고 시작하세요',
        text: '자리가 마음에 들지 않으면 다시 추첨하거나 자리를 바꾸세요. 시작하면 경기마다 승자를 골라 결과를 남깁니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-users', title: '참가자 입력' },
            { icon: 'i-lucide-shuffle', title: '대진 확인' },
            { icon: 'i-lucide-trophy', title: '경기 진행' },
          ],
        },
        notes: ['지난 경기의 승자를 바꾸면 이어진 경기 결과가 지워집니다.'],
      },
    ],
    relatedIds: ['utility-match-scoreboard', 'extension-events', 'utility-group-maker'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/tournament-brackets/'],
  },
  'extension-evaluations': {
    title: '평가표 작성과 공개',
    summary: '평가 양식을 만들고 한 사람씩 평가해 보호자에게 결과를 공개합니다.',
    displaySummary: '공개할 내용을 미리 보고 결정합니다.',
    keywords: ['평가', '평가표', '성장', '양식', '점수', '의견', '공개', '비교', '안내'],
    steps: [
      {
        title: '양식을 고르고 평가를 시작하세요',
        text: '‘평가 등록’에서 양식과 대상, 담당자를 정하세요. 예시 양식을 그대로 쓰거나 항목을 바꿀 수 있습니다.',
      },
      {
        title: '한 사람씩 작성하세요',
        text: '점수와 의견을 적고 ‘완료하고 다음’을 누르면 다음 사람으로 넘어갑니다. ‘평가표 설정’에 자주 쓰는 문구를 등록해 두면 골라서 넣을 수 있습니다.',
      },
      {
        title: '결과를 공개하고 안내하세요',
        text: '‘결과’ 탭에서 사람을 선택하고 ‘일괄 처리’의 ‘결과 공개’를 누르세요. 공개한 뒤 고친 내용은 다시 공개할 때까지 보호자에게 보이지 않습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-clipboard-list', title: '작성' },
            { icon: 'i-lucide-eye', title: '공개' },
            { icon: 'i-lucide-bell', title: '결과 안내' },
          ],
          note: '‘결과’ 탭에서 선택하고 ‘일괄 처리’를 누르세요.',
        },
        notes: ['내부 메모는 공개되지 않습니다.'],
      },
    ],
    relatedIds: ['extension-reports', 'extension-grades', 'member-extension-results'],
    images: [
      {
        src: '/help/evaluations.jpg',
        alt: '평가를 작성하는 화면',
        caption: '왼쪽에서 사람을 고르고 오른쪽에 씁니다.',
        afterStep: 2,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/evaluation-sheets/'],
  },
  'extension-events': {
    title: '대회·행사 참가 관리',
    summary: '대회와 행사의 참가 신청, 참가비, 서류, 결과를 한곳에서 관리합니다.',
    displaySummary: '행사를 만들고 참가자를 더한 다음 결과까지 기록합니다.',
    keywords: ['대회', '행사', '캠프', '발표회', '참가', '참가비', '동의서', '결과', '수상', '단체전'],
    steps: [
      {
        title: '행사를 등록하세요',
        text: '‘행사 등록’에서 날짜와 장소, 참가 부문을 정하세요. 참가비나 서류가 필요한 행사는 ‘사용할 기능’에서 켜세요.',
      },
      {
        title: '참가자를 더하고 준비를 확인하세요',
        text: '‘참가자 추가’에서 {member}나 외부 참가자를 더하고 팀을 만드세요. 이름을 누르면 참가비와 동의서를 받았는지 확인할 수 있습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-hand-coins', title: '참가비', text: '받은 금액' },
            { icon: 'i-lucide-file-check', title: '서류', text: '동의서 확인' },
            { icon: 'i-lucide-user-check', title: '참석', text: '당일 확인' },
          ],
        },
      },
      {
        title: '결과를 기록하고 공개하세요',
        text: '‘결과’ 탭에서 이름을 누르고 점수와 순위, 수상 내용을 적으세요. ‘저장하고 다음’을 누르면 아직 입력하지 않은 참가자로 넘어갑니다. 엑셀 파일은 ‘가져오기’로 한꺼번에 넣을 수 있습니다. 공개하려면 항목을 선택하고 ‘일괄 처리’의 ‘결과 공개’를 누르세요.',
        notes: ['공개한 뒤 고친 내용은 다시 공개할 때까지 보호자에게 보이지 않습니다.'],
      },
    ],
    relatedIds: ['extension-certificates', 'extension-tournament', 'member-extension-results'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/event-participation/'],
  },
  'extension-grades': {
    title: '성적 입력과 성적표',
    summary: '시험 점수를 표로 입력하고 성적표를 공개합니다.',
    displaySummary: 'Enter로 다음 사람, Tab으로 다음 칸으로 갑니다.',
    keywords: [
      '성적',
      '점수',
      '시험',
      '성적표',
      '등급',
      '모의고사',
      '내신',
      '석차',
      '엑셀',
      '추이',
      '출력',
      '인쇄',
      '학부모',
    ],
    steps: [
      {
        title: '시험을 등록하세요',
        text: '‘시험 등록’에서 시험명과 날짜, 과목과 만점을 정하세요. 점수로 등급을 자동으로 정할 수도 있습니다.',
      },
      {
        title: '표에 점수를 입력하세요',
        text: '점수를 적고 Enter를 누르면 같은 과목의 다음 사람으로 갑니다. 결시한 사람은 응시 상태를 바꾸세요. 엑셀에서 복사한 점수는 표에 그대로 붙여 넣거나 ‘붙여넣기·가져오기’로 넣으세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-keyboard', title: '직접 입력' },
            { icon: 'i-lucide-copy', title: '붙여넣기', text: '엑셀에서 복사' },
            { icon: 'i-lucide-file-spreadsheet', title: '파일', text: '엑셀·CSV' },
          ],
          note: '점수를 적고 Enter를 누르면 다음 사람으로 갑니다.',
        },
        notes: ['붙여 넣은 점수는 저장하기 전에 무엇이 바뀌는지 보여 줍니다.'],
      },
      {
        title: '확정하고 공개하세요',
        text: '확인한 사람을 선택하고 ‘일괄 처리’에서 ‘성적 확정’과 ‘성적 공개’를 차례로 누르세요. 학원 내 석차와 내부 메모는 공개되지 않습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-pencil', title: '입력' },
            { icon: 'i-lucide-check-check', title: '확정' },
            { icon: 'i-lucide-eye', title: '공개' },
          ],
          note: '선택한 다음 ‘일괄 처리’에서 차례로 누르세요.',
        },
      },
    ],
    tips: ['같은 시험을 다시 본다면 ‘같은 기준으로 새 시험’을 쓰세요. 성적 변화가 그래프로 이어집니다.'],
    relatedIds: ['extension-exams', 'extension-reports', 'member-extension-results'],
    images: [
      {
        src: '/help/grades.jpg',
        alt: '과목별 점수 입력표',
        caption: '한 줄이 한 사람입니다.',
        afterStep: 2,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/grade-management/'],
  },
  'extension-exams': {
    title: '시험·문제 출제',
    summary: '문제를 만들어 온라인이나 종이로 시험을 보고, 채점해서 결과를 공개합니다.',
    displaySummary: '객관식과 단답형은 자동으로 채점합니다.',
    keywords: [
      '시험',
      '문제',
      '출제',
      '온라인 시험',
      '채점',
      '문제은행',
      '오답',
      '정답',
      '단어시험',
      '시험지',
      '문제지',
      '인쇄',
      '시험 등록',
    ],
    steps: [
      {
        title: '문제를 만들고 대상을 정하세요',
        text: '‘시험 등록’에서 문제를 추가하세요. 저장해 둔 문제를 가져오거나, 엑셀의 문제와 정답 두 열을 붙여 넣어 단답형을 만들 수 있습니다.',
      },
      {
        title: '응시를 여세요',
        text: '준비되면 시험을 열고 ‘응시 열기’를 누르세요. 연 다음에는 문제와 배점을 바꿀 수 없습니다. 종이 시험은 문제지를 PDF로 인쇄하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-smartphone', title: '온라인 응시', text: '답안 자동 저장' },
            { icon: 'i-lucide-printer', title: '종이 시험', text: '직접 채점' },
          ],
          note: '시험에서 ‘응시 열기’를 눌러야 시작할 수 있습니다.',
        },
      },
      {
        title: '채점하고 공개하세요',
        text: '주관식은 이름 옆의 ‘채점’을 눌러 점수를 입력하세요. 모두 확인했으면 선택하고 ‘일괄 처리’에서 ‘채점 확정’과 ‘결과 공개’를 차례로 누르세요. 점수를 성적 관리로 보낼 수도 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-pencil', title: '채점' },
            { icon: 'i-lucide-check-check', title: '확정' },
            { icon: 'i-lucide-eye', title: '결과 공개' },
          ],
          note: '선택한 다음 ‘일괄 처리’에서 차례로 누르세요.',
        },
      },
    ],
    tips: ['‘오답 모아보기’에서 틀린 문제만 골라 보충시험을 만들 수 있습니다.'],
    relatedIds: ['extension-grades', 'member-extension-results', 'extension-reports'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/exam-builder/'],
  },
  'extension-reports': {
    title: '{member} 리포트',
    summary: '한 달의 출결, 과제, 성적, 평가를 모아 한 장의 리포트로 보냅니다.',
    displaySummary: '기록은 자동으로 모이고, 한마디만 덧붙이면 됩니다.',
    keywords: [
      '리포트',
      '월간 보고서',
      '학부모',
      '성장',
      '한 달',
      '의견',
      'PDF',
      '인쇄',
      '공개',
      '안내',
      '출력',
      '선생님 의견',
    ],
    steps: [
      {
        title: '기간과 담을 내용을 정하세요',
        text: '‘리포트 만들기’에서 기간과 대상을 고르고 출결, 과제, 성적, 평가 가운데 담을 것을 선택하세요. 만들면 그때의 기록이 모입니다.',
      },
      {
        title: '한 사람씩 의견을 더하세요',
        text: '이름을 누르고 모인 기록을 확인한 다음 총평을 적으세요. 그사이 바뀐 기록은 최신 내용으로 다시 불러올 수 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-folder-open', title: '기록 모으기' },
            { icon: 'i-lucide-pencil', title: '의견 작성' },
            { icon: 'i-lucide-send', title: '공개와 안내' },
          ],
        },
      },
      {
        title: '공개하거나 인쇄하세요',
        text: '작성을 마친 사람을 선택하고 ‘일괄 처리’의 ‘리포트 공개’를 누르세요. ‘PDF·인쇄’로 100명까지 한 번에 인쇄할 수도 있습니다.',
      },
    ],
    relatedIds: ['extension-grades', 'extension-evaluations', 'member-extension-results'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/member-reports/'],
  },
  'member-extension-results': {
    title: '결과와 시험 보기',
    summary: '교육기관이 공개한 성적, 평가, 리포트, 작품과 온라인 시험을 봅니다.',
    displaySummary: '공개된 결과만 나옵니다.',
    keywords: ['결과', '성적표', '평가', '리포트', '작품', '심사 결과', '온라인 시험', '응시', 'PDF', '공개'],
    steps: [
      {
        title: '알림이나 첫 화면에서 여세요',
        text: '결과가 공개되면 알림함에 알림이 옵니다. 알림을 누르거나 첫 화면의 ‘공개된 결과’에서 고르세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-chart-line', title: '성적', text: '점수와 변화' },
            { icon: 'i-lucide-clipboard-list', title: '평가', text: '선생님 의견' },
            { icon: 'i-lucide-file-text', title: '리포트', text: '한 달의 기록' },
          ],
        },
        notes: ['자녀가 여러 명이면 위에서 이름을 확인하세요.'],
      },
      {
        title: '온라인 시험은 시간 안에 제출하세요',
        text: '알림함의 시험 안내에서 ‘시험 보기’를 누르세요. 응시를 시작하면 제한시간이 흐릅니다. 답안은 자동으로 저장되고, 연결이 끊겨도 기기에 남아 있다가 다시 전송됩니다.',
        notes: ['‘연결 확인 필요’가 보이면 화면을 닫지 말고 연결을 확인하세요.'],
      },
    ],
    relatedIds: ['core-member-portal', 'core-inbox'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/extensions/shared/PublishedResults.vue', 'src/extensions/exam-builder/'],
  },
}
