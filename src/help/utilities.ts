import type { HelpTexts } from './types'

export const utilityArticles: HelpTexts<'utilities'> = {
  'utility-start': {
    title: '편의도구 쓰기',
    summary: '추첨, 조 편성, 타이머, 점수판, 사진과 PDF 편집을 바로 씁니다.',
    displaySummary: '로그인하지 않아도 쓸 수 있습니다.',
    keywords: ['편의도구', '무료', '도구', '추첨', '타이머', '점수판', 'PDF', '사진', 'QR'],
    steps: [
      {
        title: '필요한 도구를 고르세요',
        text: '메뉴의 ‘편의도구’에서 도구를 누르세요. 수업 중에 보여 줄 도구에는 ‘전체 화면 보기’가 있습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-dices', title: '수업에서', text: '추첨, 조 편성, 타이머' },
            { icon: 'i-lucide-image', title: '자료 만들기', text: '사진, PDF, QR' },
          ],
        },
        notes: ['파일과 입력한 내용은 이 기기에서만 처리하고 서버로 보내지 않습니다.'],
      },
    ],
    relatedIds: ['utility-random-draw', 'utility-timer', 'extension-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/UtilitiesList.vue'],
  },
  'utility-random-draw': {
    title: '랜덤 추첨',
    summary: '이름이나 번호를 넣고 공평하게 뽑습니다.',
    displaySummary: '한 번 뽑힌 사람을 빼고 이어서 뽑을 수 있습니다.',
    keywords: ['추첨', '뽑기', '랜덤', '제비뽑기', '당첨', '발표', '순서', '번호'],
    steps: [
      {
        title: '대상을 넣으세요',
        text: '이름을 한 줄에 한 명씩 적거나, 시작 번호와 끝 번호를 정하고 ‘추첨 준비하기’를 누르세요.',
      },
      {
        title: '뽑고 발표하세요',
        text: '한 번에 뽑을 수를 정하고 ‘추첨하기’를 누르세요. ‘한 번 뽑힌 대상은 제외’를 끄면 매번 전체에서 뽑습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-user-x', title: '뽑힌 사람 제외', text: '겹치지 않게' },
            { icon: 'i-lucide-repeat', title: '매번 전체에서', text: '다시 뽑힐 수 있음' },
          ],
          note: '‘한 번 뽑힌 대상은 제외’에서 바꿉니다.',
        },
        notes: ['‘3초 후 결과 공개’를 켜면 숫자를 세고 발표합니다.'],
      },
    ],
    relatedIds: ['utility-group-maker', 'utility-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/random-draw/'],
  },
  'utility-group-maker': {
    title: '조 편성',
    summary: '명단을 넣으면 인원이 고르게 조를 나눕니다.',
    displaySummary: '조 수나 한 조의 인원 가운데 하나만 정하세요.',
    keywords: ['조', '팀', '모둠', '짝', '나누기', '편성', '그룹', '반'],
    steps: [
      {
        title: '명단과 기준을 정하세요',
        text: '이름을 한 줄에 한 명씩 적고, 조 수를 정할지 한 조의 인원을 정할지 고른 다음 ‘편성 준비하기’를 누르세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-users-round', title: '조 수', text: '인원을 고르게' },
            { icon: 'i-lucide-user-plus', title: '조별 인원', text: '정한 인원까지' },
          ],
        },
      },
      {
        title: '결과를 보여 주고 복사하세요',
        text: '‘편성하기’를 누르면 조가 나옵니다. 마음에 들지 않으면 다시 편성하세요. 다시 편성하면 앞의 결과가 바뀌므로 필요하면 먼저 복사하거나 인쇄하세요.',
      },
    ],
    relatedIds: ['utility-random-draw', 'extension-tournament'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/group-maker/'],
  },
  'utility-timer': {
    title: '타이머',
    summary: '남은 시간을 크게 보여 주거나 걸린 시간을 잽니다.',
    displaySummary: '전체 화면으로 띄우면 멀리서도 보입니다.',
    keywords: ['타이머', '시간', '카운트다운', '스톱워치', '알람', '쉬는 시간', '연습', '휴식'],
    steps: [
      {
        title: '방식을 고르고 시작하세요',
        text: '정한 시간이 끝날 때를 알려면 카운트다운을, 걸린 시간을 재려면 스톱워치를 고르세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-hourglass', title: '카운트다운', text: '끝나면 소리' },
            { icon: 'i-lucide-timer', title: '스톱워치', text: '걸린 시간' },
          ],
        },
        notes: ['끝나도 조용하면 기기의 음량을 확인하고 ‘소리 확인’을 눌러 보세요.'],
      },
    ],
    relatedIds: ['utility-match-scoreboard', 'utility-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/timer/'],
  },
  'utility-match-scoreboard': {
    title: '경기 점수판',
    summary: '두 선수의 점수와 경고, 라운드 시간을 큰 화면에 보여 줍니다.',
    displaySummary: '전광판은 별도 창으로 띄우고 조작은 따로 하세요.',
    keywords: ['점수판', '전광판', '경기', '겨루기', '태권도', '라운드', '경고', '득점', '단축키'],
    steps: [
      {
        title: '경기 설정을 정하세요',
        text: '선수 이름과 라운드 시간, 한 번에 올릴 점수를 정하고 ‘점수판 열기’를 누르세요.',
      },
      {
        title: '점수를 올리고 전광판에 보여 주세요',
        text: '점수 버튼이나 키보드로 점수를 올리세요. ‘화면 보기’에서 ‘별도 창 전광판’을 고르면 관중용 화면이 따로 열립니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-monitor', title: '전광판', text: '보는 화면' },
            { icon: 'i-lucide-keyboard', title: '조작 화면', text: '점수와 시간' },
          ],
          note: '‘화면 보기’에서 ‘별도 창 전광판’을 고르세요.',
        },
        notes: ['잘못 올린 점수는 ‘입력 취소’로 되돌리세요.'],
      },
      {
        title: '끝난 경기도 고칠 수 있습니다',
        text: '‘경기 종료’를 누르고 승자를 정하세요. 점수가 틀렸다면 ‘점수 수정’으로 라운드를 골라 고칠 수 있습니다.',
      },
    ],
    relatedIds: ['extension-tournament', 'utility-timer'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/match-scoreboard/'],
  },
  'utility-photo-editor': {
    title: '사진 편집',
    summary: '사진을 자르고 돌리고 크기를 줄여 저장합니다.',
    displaySummary: '원본은 그대로 두고 새 파일을 만듭니다.',
    keywords: ['사진', '자르기', '크기', '용량', '회전', 'JPG', 'PNG', '압축', '프로필'],
    steps: [
      {
        title: '사진을 고르고 자르세요',
        text: '사진을 선택하고 남길 부분을 끌어서 정하세요. 비율을 고르면 정사각형으로도 자를 수 있습니다.',
      },
      {
        title: '크기와 형식을 정해 저장하세요',
        text: '크기와 파일 형식, 화질을 고르고 ‘미리보기 만들기’를 누른 다음 다운로드하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-image', title: 'JPG', text: '일반 사진' },
            { icon: 'i-lucide-layers', title: 'PNG', text: '투명한 배경' },
            { icon: 'i-lucide-download', title: 'WebP', text: '작은 용량' },
          ],
          note: '‘미리보기 만들기’를 누르면 다운로드할 수 있습니다.',
        },
        notes: ['20MB 이하의 JPG, PNG, WebP 사진을 쓸 수 있습니다.'],
      },
    ],
    relatedIds: ['utility-pdf-organizer', 'utility-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/photo-editor/'],
  },
  'utility-pdf-organizer': {
    title: 'PDF 정리',
    summary: 'PDF를 합치고, 필요한 페이지만 뽑고, 사진을 PDF로 만듭니다.',
    displaySummary: '파일은 기기 밖으로 나가지 않습니다.',
    keywords: ['PDF', '합치기', '나누기', '추출', '페이지', '사진', '순서', '회전', '문서'],
    steps: [
      {
        title: '할 일을 고르고 파일을 넣으세요',
        text: '합치기, 페이지 추출, 사진을 PDF로 가운데 하나를 고르고 파일을 선택하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-file-plus', title: 'PDF 합치기' },
            { icon: 'i-lucide-split', title: '페이지 추출' },
            { icon: 'i-lucide-image', title: '사진을 PDF로' },
          ],
        },
      },
      {
        title: '순서를 정하고 만드세요',
        text: '페이지를 앞뒤로 옮기고, 돌리고, 체크를 풀어 뺄 수 있습니다. 파일 이름을 정하고 ‘PDF 만들기’를 누른 다음 다운로드하세요.',
        notes: ['암호가 걸린 PDF는 열 수 없습니다.'],
      },
    ],
    relatedIds: ['utility-photo-editor', 'utility-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/pdf-organizer/'],
  },
  'utility-link-qr': {
    title: '링크 QR 만들기',
    summary: '웹 주소를 QR 코드로 만들어 저장하거나 인쇄합니다.',
    displaySummary: '휴대폰 카메라로 비추면 바로 열립니다.',
    keywords: ['QR', '큐알', '링크', '주소', '인쇄', '전단지', '안내문', '신청'],
    steps: [
      {
        title: '주소를 넣고 QR을 만드세요',
        text: '연결할 웹 주소를 붙여 넣고 ‘QR 만들기’를 누르세요. 안내 제목을 적으면 인쇄할 때 함께 나옵니다.',
        notes: ['주소를 바꾸면 QR을 다시 만들어야 합니다.'],
      },
      {
        title: '저장하거나 인쇄하세요',
        text: '‘PNG 다운로드’나 ‘인쇄’를 누르세요. 나눠 주기 전에 휴대폰으로 한 번 비추어 주소가 맞는지 확인하세요.',
      },
    ],
    relatedIds: ['extension-homepage', 'utility-start'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/utilities/link-qr/'],
  },
}
