import type { HelpTexts } from './types'

export const startArticles: HelpTexts<'start'> = {
  'core-start': {
    title: '처음 시작하기',
    summary: '수업 등록부터 첫 출결까지, 새 교육기관에서 할 일을 순서대로 안내합니다.',
    displaySummary: '수업, {member}, 수강 시간 순서로 등록하면 출결을 시작할 수 있습니다.',
    keywords: [
      '대시보드',
      '현황',
      '첫 화면',
      '홈',
      '시작',
      '순서',
      '설정',
      '신규',
      '오픈',
      '가이드',
      '안내',
      '숨기기',
      '생일',
      '포인트 충전',
    ],
    steps: [
      {
        title: '수업과 명단을 차례로 등록하세요',
        text: '대시보드 맨 위의 ‘처음 시작하기’에서 다음에 할 일의 버튼을 누르세요. 저장하면 다음 단계로 이어집니다. 세 단계를 마치면 대시보드에 ‘출결 화면 열기’가 나옵니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-calendar-clock', title: '수업 등록', text: '요일과 시간' },
            { icon: 'i-lucide-user-plus', title: '{member} 등록', text: '수강 수업 선택' },
            { icon: 'i-lucide-clipboard-check', title: '수강 수업 설정', text: '다니는 요일과 시간' },
          ],
          note: '대시보드 맨 위의 ‘처음 시작하기’에서 차례로 등록하세요.',
        },
        notes: [
          '엑셀 명단이 있다면 {member} 목록의 더보기 메뉴에서 ‘엑셀 업로드’로 한꺼번에 등록하세요.',
          '중간에 멈춰도 됩니다. 다음에 들어오면 남은 단계부터 이어집니다.',
        ],
      },
      {
        title: '매일 대시보드에서 하루를 확인하세요',
        text: '오늘 일정, 재등록을 확인할 사람, 이번 달 생일자와 알림 포인트가 한 화면에 있습니다. 이름을 누르면 빠른보기가 열리고, 전화기 버튼을 누르면 바로 전화하거나 문자를 보낼 수 있습니다.',
        notes: ['불러오지 못한 카드는 ‘다시 시도’를 누르면 그 카드만 다시 불러옵니다.'],
      },
    ],
    tips: ['숨긴 시작 안내는 도움말의 ‘처음 시작하기’ 버튼으로 다시 볼 수 있습니다.'],
    relatedIds: ['core-lesson-form', 'core-member-form', 'core-attendance'],
    images: [
      {
        src: '/help/dashboard.jpg',
        alt: '운영 현황과 오늘 일정이 있는 대시보드',
        caption: '하루를 시작할 때 확인하세요.',
        afterStep: 2,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/dashboard/AdminDashboard.vue', 'src/components/dashboard/'],
  },
  'core-center-start': {
    title: '교육기관 개설과 연결',
    summary: '새 교육기관을 개설하거나, 초대코드로 다니는 교육기관에 계정을 연결합니다.',
    displaySummary: '운영자는 개설하고, 초대받은 사람은 코드로 연결합니다.',
    keywords: [
      '기관 선택',
      '개설',
      '등록',
      '초대',
      '초대코드',
      '링크',
      '연결',
      '보호자',
      '직원',
      '기본 기관',
      '삭제',
      '학부모',
      '부모님',
      '선생님',
      '형제',
      '자녀',
    ],
    steps: [
      {
        title: '개설할지 연결할지 고르세요',
        text: '로그인하면 교육기관 선택 화면이 나옵니다. 직접 운영하는 곳은 ‘교육기관 개설’로 등록하고, 초대를 받았다면 ‘교육기관 연결’에서 초대코드나 링크 주소를 입력하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-building-2', title: '교육기관 개설', text: '직접 운영합니다' },
            { icon: 'i-lucide-link-2', title: '교육기관 연결', text: '초대를 받았습니다' },
          ],
          note: '이미 교육기관이 있으면 위쪽의 ‘교육기관 추가’를 먼저 누르세요.',
        },
        notes: ['초대 링크는 72시간이 지나면 쓸 수 없습니다. 만료되었다면 교육기관에 다시 요청하세요.'],
      },
      {
        title: '연결할 이름을 확인하고 연결하세요',
        text: '초대 내용에 교육기관과 연결할 대상의 이름이 나옵니다. 맞는지 확인한 다음 ‘이 계정으로 연결’을 누르세요. 다른 계정으로 로그인되어 있다면 ‘다른 계정으로 로그인’을 먼저 누르세요.',
      },
      {
        title: '자주 여는 교육기관을 기본으로 정하세요',
        text: '교육기관 카드의 별을 누르면, 이 기기에서 로그인할 때 그 교육기관이 바로 열립니다. 한 번 더 누르면 풀립니다.',
      },
    ],
    tips: [
      '교육기관이 여러 곳이면 메뉴에 있는 교육기관 이름을 누르고 ‘교육기관 변경’으로 옮겨 다니세요. 휴대폰에서는 ‘전체’의 ‘계정·설정’에 있습니다.',
    ],
    relatedIds: ['core-account', 'core-start', 'core-member-portal'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/center/', 'src/components/center/'],
  },
}
