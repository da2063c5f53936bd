import type { HelpTexts } from './types'

export const accountArticles: HelpTexts<'account'> = {
  // The centre's settings show the summary, the steps' texts, and cut-outs of the pictures, too.
  'core-popbill-signup': {
    title: '팝빌 회원가입',
    summary: '일반회원으로 가입한 계정은 오르베나와 연동할 수 없습니다.',
    displaySummary: '문자와 알림톡을 보내려면 팝빌에 연동회원으로 가입해야 합니다.',
    keywords: ['팝빌', 'popbill', '가입', '연동회원', '링크아이디', '문자', '알림톡', '포인트', '발신번호'],
    steps: [
      { title: '가입 유형 선택', text: '가입 유형에서 ‘연동회원’을 선택하세요.' },
      {
        title: '링크아이디 확인',
        text: '링크아이디에 오르베나의 아이디가 입력되어 있는지 확인하세요. 비어 있으면 고객지원에 문의해 주세요.',
      },
    ],
    tips: ['가입을 마치면 환경 설정의 ‘연동 정보’에서 팝빌 아이디를 연결하세요.'],
    relatedIds: ['core-alimtalk', 'core-notifications', 'core-settings'],
    images: [
      {
        src: '/help/popbill-signup-type.png',
        alt: '연동회원이 선택된 가입 유형',
        caption: '연동회원으로 가입합니다.',
        afterStep: 1,
      },
      {
        src: '/help/popbill-signup-link-id.png',
        alt: '링크아이디 입력란',
        caption: '링크아이디를 확인합니다.',
        afterStep: 2,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/center/settings/PopbillSignupGuide.vue'],
  },
  'core-inbox': {
    title: '알림함',
    summary: '출결, 납부, 결과 공개 같은 알림과 오르베나 소식을 모아 봅니다.',
    displaySummary: '읽지 않은 알림만 모아 보고, 눌러서 바로 이동합니다.',
    keywords: ['알림', '받은 알림', '소식', '공지', '읽음', '푸시', '삭제', '숨기기', '보관'],
    steps: [
      {
        title: '알림을 눌러 내용으로 가세요',
        text: '위쪽의 종 모양을 누르면 알림함이 열립니다. 알림을 누르면 읽음으로 바뀌고, 성적이나 리포트처럼 볼 화면이 있으면 바로 이동할 수 있습니다.',
        notes: ['‘읽지 않은 알림만’을 켜면 남은 것만 보입니다.'],
      },
      {
        title: '오래된 알림은 저절로 정리됩니다',
        text: '일반 알림은 30일 동안 보관됩니다. 오르베나 소식은 게시가 끝날 때까지 볼 수 있습니다. 필요 없는 알림은 먼저 삭제해도 됩니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-bell', title: '일반 알림', text: '30일 보관' },
            { icon: 'i-lucide-sparkles', title: '오르베나 소식', text: '게시가 끝날 때까지' },
          ],
        },
      },
    ],
    relatedIds: ['core-notifications', 'core-account'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/notification/NotificationInbox.vue', 'src/components/notification/inbox/'],
  },
  'core-settings': {
    title: '환경 설정',
    summary: '교육기관 이름과 {member} 호칭, 알림 방식, 외부 서비스 연동을 정합니다.',
    displaySummary: '기본 정보와 연동 정보, 두 탭에서 정합니다.',
    keywords: [
      '설정',
      '호칭',
      '원생',
      '출석카드',
      '계좌',
      '알림 방식',
      '연동',
      '팝빌',
      '결제선생',
      '구글 드라이브',
      '색상',
    ],
    steps: [
      {
        title: '기본 정보에서 운영 방식을 정하세요',
        text: '상호명과 주소, 계좌를 입력하고, 화면에서 쓸 {member} 호칭을 고르세요. 출결, 납부, 차량 알림을 기본으로 어떻게 보낼지도 여기에서 정합니다.',
        notes: ['알림 방식은 한 사람씩 따로 바꿀 수도 있습니다.'],
      },
      {
        title: '연동 정보에서 외부 서비스를 연결하세요',
        text: '문자와 알림톡은 팝빌, 카드 청구서는 결제선생, 과제 파일은 구글 드라이브와 연결합니다. 연결할 서비스의 ‘연동 시작’을 누르고 안내를 따라 하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-message-square', title: '팝빌', text: '문자와 알림톡' },
            { icon: 'i-lucide-credit-card', title: '결제선생', text: '카드 청구서' },
            { icon: 'i-lucide-folder-open', title: '구글 드라이브', text: '과제와 문서 파일' },
          ],
          note: '‘연동 정보’ 탭에서 ‘연동 시작’을 누르세요.',
        },
      },
    ],
    relatedIds: ['core-popbill-signup', 'core-alimtalk', 'core-bills'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/center/Setting.vue', 'src/components/center/settings/'],
  },
  'core-account': {
    title: '계정과 비밀번호',
    summary: '회원가입, 로그인, 비밀번호 재설정 방법을 안내합니다.',
    displaySummary: '비밀번호를 잊었다면 이메일로 다시 설정하세요.',
    keywords: [
      '로그인',
      '회원가입',
      '가입',
      '비밀번호',
      '아이디',
      '재설정',
      '자동 로그인',
      '탈퇴',
      '로그아웃',
      '이메일',
    ],
    steps: [
      {
        title: '처음이면 계정을 만드세요',
        text: '로그인 화면에서 ‘회원가입’을 누르고 아이디와 8자 이상의 비밀번호를 입력하세요. 초대 링크로 들어왔다면 가입한 뒤 교육기관 연결이 이어집니다.',
      },
      {
        title: '비밀번호를 잊었다면 이메일로 다시 설정하세요',
        text: '로그인 화면의 ‘비밀번호 찾기’를 누르고 가입할 때 적은 이메일을 입력하세요. 받은 메일의 링크를 열어 새 비밀번호를 정하면 됩니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-mail', title: '이메일 입력' },
            { icon: 'i-lucide-link-2', title: '받은 링크 열기' },
            { icon: 'i-lucide-key-round', title: '새 비밀번호' },
          ],
          note: '로그인 화면의 ‘비밀번호 찾기’에서 시작하세요.',
        },
        notes: ['메일이 오지 않으면 스팸함을 확인하고, 가입한 이메일이 맞는지 살펴보세요.'],
      },
      {
        title: '내 정보와 비밀번호를 바꾸세요',
        text: '오른쪽 위의 이름 글자를 누르고 ‘내 정보’를 여세요. 이름과 연락처를 고치고, ‘보안’ 탭에서 비밀번호를 바꿀 수 있습니다. 휴대폰에서는 ‘전체’의 ‘계정·설정’에서 ‘계정’을 누르세요.',
        notes: ['탈퇴하려면 ‘보안’ 탭에서 ‘계정 삭제’를 누르세요. 삭제한 계정은 되돌릴 수 없습니다.'],
      },
    ],
    tips: ['함께 쓰는 컴퓨터에서는 ‘자동 로그인’을 끄고, 다 쓴 다음 로그아웃하세요.'],
    relatedIds: ['core-center-start', 'core-inbox'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/user/', 'src/components/user/'],
  },
}
