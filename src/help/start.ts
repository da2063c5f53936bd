import type { HelpTexts } from './types'

export const startArticles: HelpTexts<'start'> = {
  'core-start': {
    title: '처음 시작하기',
    summary: '수업 등록부터 첫 출결까지, 새 교육기관에서 할 일을 순서대로 안내합니다.',
    displaySummary: '수업, {member}, 수강 시간 순서로 등록하면 출결을 시작할 수 있습니다.',
    keywords: ['대시보드', '현황', '첫 화면', '홈', '시작', '순서', '설정', '신규', '오픈', '가이드', '안내'],
    steps: [
      {
        title: '수업과 명단을 차례로 등록하세요',
        text: '대시보드 맨 위의 ‘처음 시작하기’에서 다음에 할 일의 버튼을 누르세요. 저장하면 다음 단계로 이어지고, 모두 마치면 대시보드로 돌아옵니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-calendar-clock', title: '수업 등록', text: '요일과 시간' },
            { icon: 'i-lucide-user-plus', title: '{member} 등록', text: '수강 수업 선택' },
            { icon: 'i-lucide-clipboard-check', title: '수강 수업 설정', text: '다니는 요일과 시간' },
          ],
          note: '세 단계를 마치면 출결 화면이 열립니다.',
        },
        notes: ['중간에 멈춰도 됩니다. 다음에 들어오면 남은 단계부터 이어집니다.'],
      },
      {
        title: '매일 대시보드에서 하루를 확인하세요',
        text: '오늘 일정, 재등록을 확인할 사람, 이번 달 생일자와 알림 포인트가 한 화면에 있습니다. 이름을 누르면 빠른보기가 열리고, 전화기 버튼을 누르면 바로 전화하거나 문자를 보낼 수 있습니다.',
        notes: ['불러오지 못한 카드는 ‘다시 시도’를 누르면 그 카드만 다시 불러옵니다.'],
      },
    ],
    tips: ['숨긴 시작 안내는 도움말의 ‘처음 시작하기’ 버튼으로 다시 볼 수 있습니다.'],
    relatedIds: ['core-lesson-form', 'core-member-form', 'core-attendance'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/dashboard/AdminDashboard.vue', 'src/components/dashboard/'],
  },
}
