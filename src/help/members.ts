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
          note: '그만둔 사람은 ‘이용종료’나 ‘전체’ 탭에서 찾으세요.',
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
    images: [
      {
        src: '/help/member-list.jpg',
        alt: '{member} 목록 위의 검색란과 상태 탭',
        caption: '위쪽에서 상태를 고르고 이름으로 찾습니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/MemberList.vue', 'src/components/member/list/'],
  },
  'core-member-form': {
    title: '{member} 등록과 수정',
    summary: '새 {member} 정보를 입력하고 수강할 수업까지 함께 저장합니다.',
    displaySummary: '이름만 있어도 저장할 수 있습니다. 나머지는 나중에 채우세요.',
    keywords: [
      '신규',
      '가입',
      '입회',
      '번호',
      '사진',
      '생년월일',
      '보호자',
      '연락처',
      '수강',
      '알림 설정',
      '정보 수정',
    ],
    steps: [
      {
        title: '기본 정보를 입력하세요',
        text: '{member} 목록에서 ‘{member} 등록’을 누르세요. 이름, 전화번호, 생년월일처럼 아는 것부터 입력합니다. 휴대폰에서는 주소와 추가 연락처가 ‘추가 정보’ 안에 접혀 있습니다.',
        notes: ['{member}번호는 출석할 때 입력하는 번호입니다. 비워 두면 자동으로 정해집니다.'],
      },
      {
        title: '수강할 수업과 요일을 고르세요',
        text: '‘수강 수업’에서 ‘수업 설정’을 누르고, 다니는 요일과 시간을 선택하세요. 여기서 고른 요일에 출석 명단에 이름이 나옵니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-user-plus', title: '기본 정보', text: '이름과 연락처' },
            { icon: 'i-lucide-calendar-check', title: '수강 수업', text: '요일과 시간' },
            { icon: 'i-lucide-wallet', title: '납부 등록', text: '받은 교육비' },
          ],
          note: '‘수업 설정’에서 다니는 요일과 시간을 고르세요.',
        },
      },
      {
        title: '저장하고 다음 일을 이어가세요',
        text: '저장하면 다음에 할 일을 고를 수 있습니다. 교육비를 받았다면 ‘납부 등록’으로 이어가고, 아니면 ‘목록 이동’을 누르세요.',
        notes: ['저장하지 않고 나가려고 하면 먼저 묻습니다. 입력한 내용이 말없이 사라지지 않습니다.'],
      },
    ],
    relatedIds: ['core-members', 'core-lesson-members', 'core-payments'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/MemberForm.vue', 'src/components/member/form/'],
  },
  'core-member-detail': {
    title: '한 사람의 기록 보기',
    summary: '{member} 한 명의 출결, 납부, 메모, 차량과 확장기능 기록을 한 화면에서 봅니다.',
    displaySummary: '탭을 바꾸며 출결과 납부를 확인하고, 보호자 계정을 연결합니다.',
    keywords: [
      '상세',
      '이력',
      '출석 내역',
      '납부 내역',
      '메모',
      '차량',
      '출석카드',
      '보호자 계정',
      '연동',
      '초대',
      '앱 연결',
    ],
    steps: [
      {
        title: '탭에서 필요한 기록을 고르세요',
        text: '{member} 목록에서 이름을 누르고 빠른보기의 ‘자세히 보기’를 누르세요. 출결, 납부, 상담, 메모, 차량, 확장기능 탭이 있습니다. 권한이 없는 탭은 나오지 않습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-clipboard-check', title: '출결', text: '달력으로 보는 출석' },
            { icon: 'i-lucide-wallet', title: '납부', text: '다음 납부일과 잔여횟수' },
            { icon: 'i-lucide-sparkles', title: '확장기능', text: '과제, 성적, 평가' },
          ],
          note: '목록에서 이름을 누르고 ‘자세히 보기’를 누르면 열립니다.',
        },
      },
      {
        title: '보호자에게 초대 링크를 보내세요',
        text: '상세 화면 위쪽의 ‘초대’를 누르고 링크를 복사해 전달하세요. 보호자가 자기 계정으로 링크를 열면 출석과 과제를 앱에서 볼 수 있습니다. 이미 연결된 계정이 있으면 그 계정 버튼을 누르고 ‘추가 계정 초대’를 고르세요.',
        notes: [
          '초대 한 개로는 한 계정만 연결됩니다. 링크는 72시간 후 만료됩니다.',
          '연동을 끊어도 {member} 정보는 지워지지 않습니다.',
        ],
      },
      {
        title: '출석카드를 인쇄하거나 저장하세요',
        displayText: '‘출결’ 탭의 ‘출석카드’에서 QR 코드나 바코드 카드를 만듭니다.',
        text: '카드에는 번호가 담긴 QR 코드나 바코드가 들어갑니다. 인쇄하거나 이미지로 저장해 건네주세요. 번호 입력 출결 화면의 리더기로 읽을 수 있습니다.',
      },
    ],
    relatedIds: ['core-members', 'core-self-attendance', 'core-member-portal'],
    images: [
      {
        src: '/help/member-detail.jpg',
        alt: '한 사람의 상세 화면과 탭',
        caption: '탭마다 다른 기록이 있습니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/MemberDetail.vue', 'src/components/member/detail/'],
  },
  'core-member-portal': {
    title: '내 출석과 과제 보기',
    summary: '보호자와 {member} 본인이 오늘 일정, 출석, 과제를 확인하고 출석카드를 엽니다.',
    displaySummary: '오늘 도착했는지, 낼 과제가 있는지 첫 화면에서 확인합니다.',
    keywords: [
      '보호자',
      '학부모',
      '자녀',
      '내 정보',
      '출석 확인',
      '과제 제출',
      '출석카드',
      '바코드',
      '화면 전환',
      '직원 업무',
    ],
    steps: [
      {
        title: '누구의 기록인지 먼저 고르세요',
        text: '연결된 사람이 여러 명이면 위쪽에서 이름을 고르세요. 오늘 일정, 오늘 출석, 제출할 과제가 고른 사람의 것으로 바뀝니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-calendar-days', title: '오늘 일정' },
            { icon: 'i-lucide-clipboard-check', title: '오늘 출석', text: '등원과 하원 시각' },
            { icon: 'i-lucide-notebook-pen', title: '제출할 과제', text: '마감일 확인' },
          ],
        },
      },
      {
        title: '출석카드를 리더기에 대세요',
        text: '교육기관이 출석카드를 쓰면 첫 화면에 ‘출석카드’ 버튼이 있습니다. 카드를 열고 휴대폰 화면을 리더기에 대면 출석이 기록됩니다.',
        notes: ['인식이 잘 되지 않으면 휴대폰 화면을 밝게 해 보세요.'],
      },
      {
        title: '직원이면 업무 화면으로 돌아갈 수 있습니다',
        text: '자녀가 같은 교육기관에 다니는 직원은 화면 위쪽의 ‘직원 업무’와 ‘내 자녀’를 눌러 오갈 수 있습니다.',
      },
    ],
    relatedIds: ['core-center-start', 'core-inbox', 'member-extension-results'],
    images: [
      {
        src: '/help/member-home.jpg',
        alt: '휴대폰에서 본 내 정보 화면',
        caption: '이름을 바꾸면 아래 내용도 함께 바뀝니다.',
        afterStep: 1,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/mine/', 'src/pages/center/SwitchCenterView.vue'],
  },
  'core-prospects': {
    title: '예비 {member} 관리',
    summary: '상담 중이거나 등록을 고민하는 사람을 모아 두고, 결정되면 {member} 정보로 옮깁니다.',
    displaySummary: '문의부터 등록까지 놓치지 않습니다.',
    keywords: ['예비', '문의', '잠재', '신규 상담', '유입 경로', '전환', '가입 신청서', '체험', '대기'],
    steps: [
      {
        title: '문의한 사람을 등록하세요',
        text: '{member} 목록 위의 ‘예비 {member}’ 버튼을 누르고 ‘예비 {member} 등록’에서 이름과 연락처, 유입 경로를 적으세요. 상담한 내용은 ‘상담 메모’에 남기면 다음에 이어서 볼 수 있습니다.',
      },
      {
        title: '등록이 결정되면 전환하세요',
        text: '‘{member} 전환’을 누르면 적어 둔 정보가 등록 화면에 채워집니다. 저장해야 등록이 끝납니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-message-circle', title: '문의', text: '이름과 연락처' },
            { icon: 'i-lucide-notebook-pen', title: '상담', text: '메모로 기록' },
            { icon: 'i-lucide-user-check', title: '{member} 전환', text: '정보를 그대로 사용' },
          ],
          note: '이름 옆의 ‘{member} 전환’을 누르세요.',
        },
      },
    ],
    tips: [
      '여러 명의 상태는 선택한 다음 ‘일괄 처리’로 한 번에 바꾸세요.',
      '신청서·동의서 기능을 쓰면 ‘가입 신청서 보내기’로 보호자가 직접 적게 할 수 있습니다.',
    ],
    relatedIds: ['core-consultations', 'core-member-form', 'extension-document-forms'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/member/prospect/ProspectList.vue', 'src/components/member/prospect/'],
  },
}
