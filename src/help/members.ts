import type { HelpTexts } from './types'

export const memberArticles: HelpTexts<'members'> = {
  'core-members': {
    title: '{member} 찾기와 한꺼번에 바꾸기',
    summary: '{member} 목록에서 사람을 찾고, 연락하고, 여러 명의 정보를 한 번에 바꿉니다.',
    displaySummary: '검색하고 선택해서 한 번에 처리합니다.',
    keywords: [
      '명단',
      '명부',
      '검색',
      '태그',
      '필터',
      '엑셀',
      '업로드',
      '일괄',
      '이용정지',
      '이용종료',
      '퇴원',
      '휴원',
    ],
    steps: [
      {
        title: '찾을 사람을 좁히세요',
        text: '위쪽에서 이용 상태를 고르고, 검색란에 이름이나 전화번호를 입력하세요. 태그로도 좁힐 수 있습니다. 처음에는 이용중인 {member}만 보이므로, 그만둔 사람은 ‘이용종료’나 ‘전체’에서 찾으세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-search', title: '검색', text: '이름이나 전화번호' },
            { icon: 'i-lucide-list-filter', title: '필터', text: '이용 상태와 태그' },
          ],
        },
      },
      {
        title: '이름을 눌러 빠른보기를 여세요',
        displayText: '목록을 떠나지 않고 연락처와 수업을 확인합니다.',
        text: '이름을 누르면 목록 위에 빠른보기가 열립니다. 전화번호 옆의 전화기 버튼에서는 전화, 문자, 웹 문자를 고를 수 있습니다.',
      },
      {
        title: '여러 명을 한 번에 처리하세요',
        text: '줄 앞의 네모를 눌러 선택한 다음 ‘일괄 처리’를 누르세요. 태그와 학교를 바꾸고, 이용정지나 이용종료로 처리하고, 문자를 보낼 수 있습니다.',
        notes: ['삭제하면 출결과 납부 기록도 볼 수 없습니다. 그만둔 사람은 이용종료로 처리하세요.'],
      },
    ],
    tips: ['명단이 엑셀 파일로 있으면 더보기 메뉴의 ‘엑셀 업로드’로 한꺼번에 등록하세요.'],
    relatedIds: ['core-member-form', 'core-member-detail', 'core-list-controls'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/MemberList.vue', 'src/components/member/list/'],
  },
}
