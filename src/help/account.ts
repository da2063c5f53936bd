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
    tips: ['가입을 마치면 환경설정의 연동 화면에서 팝빌 아이디를 연결하세요.'],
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
}
