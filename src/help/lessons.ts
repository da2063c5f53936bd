import type { HelpTexts } from './types'

export const lessonArticles: HelpTexts<'lessons'> = {
  'core-lessons': {
    title: '수업 목록에서 하루 업무 시작하기',
    summary: '수업마다 출석, 하원, 수강 명단, 신청과 예약 업무를 바로 엽니다.',
    displaySummary: '수업을 찾고, 카드에 있는 업무 버튼을 누르세요.',
    keywords: [
      '수업',
      '반',
      '클래스',
      '시간표',
      '출석 처리',
      '하원',
      '수강 명단',
      '종료',
      '취소',
      '학습 기능',
      '태그',
    ],
    steps: [
      {
        title: '수업 카드에서 업무를 고르세요',
        text: '‘출결’을 누르면 출석 처리, 하원 처리, 번호입력 출결, 출결 내역이 나옵니다. 그 옆의 ‘{member}’ 버튼에서는 수강 명단과 개별 스케줄을 엽니다. 신청이나 예약을 받는 수업에는 ‘신청 관리’와 ‘예약 관리’도 있습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-calendar-check', title: '출결', text: '출석과 하원, 지난 내역' },
            { icon: 'i-lucide-users-round', title: '{member}', text: '수강 명단과 요일' },
            { icon: 'i-lucide-clipboard-list', title: '신청·예약 관리', text: '받는 수업에만' },
          ],
        },
        notes: ['요일과 시간, 담당자는 수업명을 누르면 나옵니다.'],
      },
      {
        title: '끝난 수업은 종료하세요',
        text: '신청을 받은 수업이 끝나면 더보기 메뉴에서 ‘수업 종료’를 누르세요. 기록은 그대로 남습니다. 열지 않게 된 수업은 ‘수업 취소’를 누르세요. 매주 하던 수업은 ‘수정’에서 수업 종료일을 적으면 됩니다.',
        notes: [
          '종료한 수업은 정보를 수정할 수 없습니다.',
          '수업을 취소해도 받은 교육비는 자동으로 환불되지 않습니다. 납부 화면에서 확인하세요.',
        ],
      },
    ],
    relatedIds: ['core-lesson-form', 'core-attendance', 'lesson-extensions'],
    images: [
      {
        src: '/help/lesson-list.jpg',
        alt: '수업 카드와 업무 버튼',
        caption: '수업마다 필요한 업무가 있습니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/LessonList.vue', 'src/components/lesson/list/'],
  },
  'core-lesson-form': {
    title: '수업 등록과 일정',
    summary: '수업명과 요일, 시간을 정하고 신청이나 예약을 받을지 선택합니다.',
    displaySummary: '같은 내용이면 시간대를 추가하고, 다르면 새 수업으로 등록하세요.',
    keywords: [
      '수업 등록',
      '요일',
      '시간대',
      '특강',
      '기간',
      '정원',
      '담당자',
      '신청',
      '예약',
      '임시 저장',
      '일정 변경',
    ],
    steps: [
      {
        title: '수업을 나눌지 시간만 더할지 정하세요',
        text: '같은 내용을 여러 시간에 한다면 수업 하나에 시간대를 추가하세요. 배우는 내용이나 대상이 다르면 별도 수업으로 등록하세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-clock', title: '시간대 추가', text: '오후반 14:00, 16:00' },
            { icon: 'i-lucide-copy', title: '별도 수업', text: '영어와 수학, 기초와 심화' },
          ],
        },
      },
      {
        title: '요일이나 날짜를 고르세요',
        text: '매주 하는 수업은 요일을, 특강처럼 며칠만 하는 수업은 진행 날짜를 선택하세요. 시작일과 종료일을 비우면 계속 진행합니다.',
        notes: ['이미 수강하는 사람이 있는 일정을 바꾸면, 저장하기 전에 누구에게 영향이 있는지 보여 줍니다.'],
      },
      {
        title: '어떻게 참여하는지 고르세요',
        text: '그대로 저장하면 명단을 직접 관리합니다. 신청이나 예약을 받으려면 ‘수업 운영 설정’을 펼치고 켜세요. 신청을 받는다면 기간과 정원, 승인 방식도 정합니다. 신청을 아직 공개하지 않으려면 ‘임시 저장’을 누르세요.',
      },
    ],
    relatedIds: ['core-lessons', 'core-lesson-members', 'core-lesson-applications'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/LessonForm.vue', 'src/components/lesson/form/'],
  },
  'core-lesson-members': {
    title: '수강 명단과 요일 설정',
    summary: '수업에 다니는 사람을 정하고 요일과 시간을 한 번에 바꿉니다.',
    displaySummary: '설정한 요일에 출석 명단에 이름이 나옵니다.',
    keywords: ['수강', '명단', '반 배정', '요일', '시간', '개별 스케줄', '일괄', '추가', '제외'],
    steps: [
      {
        title: '이름 옆에서 요일을 누르세요',
        text: '수업 카드의 ‘{member}’ 버튼에서 ‘개별 스케줄 설정’을 여세요. 이름 옆의 요일을 누르면 그날 수강하는 것으로 표시됩니다. 시간대가 여러 개인 수업은 시간도 고르세요. 다 고르고 ‘저장’을 누르면 적용됩니다.',
      },
      {
        title: '여러 명은 선택해서 한 번에 적용하세요',
        text: '같은 요일에 다니는 사람을 선택하고, 요일과 시간을 정한 다음 ‘적용’을 누르세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-list-checks', title: '사람 선택' },
            { icon: 'i-lucide-calendar-days', title: '요일과 시간' },
            { icon: 'i-lucide-check', title: '적용하고 저장' },
          ],
          note: '‘적용’을 누른 다음 ‘저장’까지 눌러야 바뀝니다.',
        },
        notes: ['명단에 없는 사람은 먼저 {member} 등록을 마치세요.'],
      },
    ],
    relatedIds: ['core-member-form', 'core-attendance', 'core-lesson-form'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/LessonMemberForm.vue', 'src/components/lesson/enrollment/'],
  },
  'core-lesson-reservations': {
    title: '수업 예약',
    summary: '날짜마다 예약 시간을 열고, 예약하거나 바꾸고 취소합니다.',
    displaySummary: '날짜를 고르고 남은 시간에 예약하세요.',
    keywords: ['예약', '시간', '정원', '대리 예약', '변경', '취소', '기한', '횟수제', '차감', '잔여'],
    conditions: ['수업의 ‘수업 기능 설정’에서 수업 예약을 켜야 합니다.'],
    steps: [
      {
        title: '교육기관은 예약 시간을 먼저 추가합니다',
        text: '수업의 ‘예약 관리’에서 날짜를 고르고 ‘시간 추가’를 누르세요. 시작과 종료 시간, 정원을 정하면 예약을 받을 수 있습니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-calendar-plus', title: '시간 추가', text: '교육기관' },
            { icon: 'i-lucide-calendar-check', title: '예약', text: '{member}·보호자' },
            { icon: 'i-lucide-clipboard-check', title: '출석', text: '횟수 차감' },
          ],
          note: '수업의 ‘예약 관리’에서 ‘시간 추가’를 누르세요.',
        },
      },
      {
        title: '날짜와 시간을 골라 예약하세요',
        text: '‘예약하기’를 누르고 날짜를 고르면 남은 자리가 있는 시간이 나옵니다. 전화로 받은 예약은 직원이 ‘대리 예약’으로 등록할 수 있습니다.',
        notes: ['같은 수업은 하루에 한 번 예약할 수 있습니다.'],
      },
      {
        title: '기한 안에 바꾸거나 취소하세요',
        text: '예약마다 변경·취소 기한이 표시됩니다. 기한 안에 취소하면 확보한 횟수가 돌아옵니다. 기한이 지났다면 교육기관에 문의하세요.',
      },
    ],
    relatedIds: ['core-lesson-form', 'core-attendance', 'core-payments'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/LessonReservations.vue', 'src/components/lesson/reservations/'],
  },
  'core-attendance': {
    title: '출석과 하원 처리',
    summary: '오늘 온 사람을 기록하고, 하원 시각을 남기고, 한 달 출결을 확인합니다.',
    displaySummary: '‘전체 출석’을 누르고 안 온 사람만 바꾸면 가장 빠릅니다.',
    keywords: [
      '출석',
      '결석',
      '지각',
      '조퇴',
      '하원',
      '등원',
      '출석부',
      '월별',
      '메모',
      '사유',
      '알림',
      '수정',
    ],
    steps: [
      {
        title: '전체를 출석으로 하고 다른 사람만 바꾸세요',
        text: '수업 카드의 ‘출결’에서 ‘출석 처리’를 여세요. 날짜를 확인하고 ‘전체 출석’을 누릅니다. 늦거나 오지 않은 사람은 상태를 눌러 바꾸고, 사유는 메모에 적으세요. ‘저장’을 눌러야 기록됩니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-check-check', title: '전체 출석' },
            { icon: 'i-lucide-pencil', title: '다른 사람만 변경', text: '지각, 조퇴, 결석' },
            { icon: 'i-lucide-send', title: '저장하고 알림' },
          ],
          note: '‘저장’을 눌러야 기록됩니다.',
        },
        notes: ['요일이 아닌 날에 온 사람은 아래 ‘추가 출석자’에서 찾으세요.'],
      },
      {
        title: '돌아가면 하원을 기록하세요',
        text: '수업 카드의 ‘출결’에서 ‘하원 처리’를 열고, 돌아간 사람을 선택해 저장하세요. 이미 하원한 사람은 다시 선택되지 않으므로 여러 번 나누어 처리해도 됩니다.',
      },
      {
        title: '지난 기록은 월별 화면에서 고치세요',
        text: '수업 카드의 ‘출결’에서 ‘출결 내역’을 열고 달을 고르면 한 달 출결이 표로 나옵니다. 칸을 눌러 상태와 시각, 사유를 고칠 수 있고, 엑셀로 내려받을 수도 있습니다.',
      },
    ],
    relatedIds: ['core-self-attendance', 'core-lesson-makeup', 'core-notifications'],
    images: [
      {
        src: '/help/attendance.jpg',
        alt: '출석 상태를 고르는 명단',
        caption: '이름 옆의 상태를 눌러 바꿉니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/attendance/', 'src/components/attendance/'],
  },
  'core-lesson-makeup': {
    title: '보강 관리',
    summary: '결석한 수업의 보강 날짜를 정하고 출결까지 기록합니다.',
    displaySummary: '결석 기록에서 보강을 등록하면 끝까지 따라갈 수 있습니다.',
    keywords: ['보강', '결석', '대체 수업', '일정', '기한', '취소', '보충'],
    conditions: ['수업의 ‘수업 기능 설정’에서 보강을 켜야 합니다.'],
    steps: [
      {
        title: '결석 기록에서 보강을 등록하세요',
        text: '출결 내역에서 결석한 칸을 누르고 ‘이 결석의 보강 등록’을 누르세요. 보강 날짜와 시간은 나중에 정해도 됩니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-calendar-x', title: '결석' },
            { icon: 'i-lucide-calendar-plus', title: '보강 등록', text: '날짜와 시간' },
            { icon: 'i-lucide-clipboard-check', title: '보강 출결' },
          ],
          note: '‘출결 내역’에서 결석한 칸을 누르고 ‘이 결석의 보강 등록’을 누르세요.',
        },
      },
      {
        title: '보강한 날에 출결을 남기세요',
        text: '출결 내역의 ‘보강’ 탭에서 이름을 누르고 ‘출결 기록’을 누르세요. 일정을 바꾸거나 취소하면 사유를 적습니다. 원래 결석 기록은 그대로 남습니다.',
        notes: ['기한이 지난 보강은 ‘기한 지남’으로 표시됩니다.'],
      },
    ],
    relatedIds: ['core-attendance', 'core-lesson-form'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/lesson/MakeupPanel.vue', 'src/components/lesson/makeup/'],
  },
  'core-self-attendance': {
    title: '번호 입력 출결',
    summary: '입구에 둔 태블릿이나 컴퓨터에서 스스로 번호를 입력하거나 카드를 찍어 출석합니다.',
    displaySummary: '화면을 한 번 열어 두면 스스로 출석하고 하원합니다.',
    keywords: [
      '키오스크',
      '번호 입력',
      '셀프',
      '태블릿',
      '출석카드',
      'QR',
      '바코드',
      '리더기',
      'PIN',
      '잠금',
      '효과음',
    ],
    steps: [
      {
        title: '화면을 열기 전에 설정하세요',
        text: '수업 카드의 ‘출결’에서 ‘번호입력 출결’을 누르고, 출석만 받을지 하원도 받을지 고르세요. 관리자 PIN을 꼭 정해야 하며, PIN 없이는 화면을 닫을 수 없습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-monitor', title: '출결 스킨', text: '분위기에 맞게' },
            { icon: 'i-lucide-volume-2', title: '효과음', text: '미리 들어 보기' },
            { icon: 'i-lucide-lock', title: '관리자 PIN', text: '숫자 4~8자리' },
          ],
          note: '수업 카드의 ‘출결’에서 ‘번호입력 출결’을 누르세요.',
        },
      },
      {
        title: '번호를 누르거나 카드를 찍으세요',
        text: '{member}번호를 누르고 출석이나 하원 버튼을 누르세요. QR·바코드 리더기를 연결하면 출석카드나 휴대폰 화면을 찍어 바로 기록할 수 있습니다.',
        notes: ['등원하고 바로 하원하는 실수를 막으려면 하원 제한 시간을 정하세요.'],
      },
      {
        title: '끝나면 PIN으로 닫으세요',
        text: '‘닫기’를 누르고 관리자 PIN을 입력하세요. 실행 중에는 같은 브라우저의 다른 창도 잠깁니다.',
      },
    ],
    relatedIds: ['core-attendance', 'core-member-detail', 'core-settings'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/attendance/kiosk/', 'src/pages/lesson/attendance/'],
  },
  'core-lesson-applications': {
    title: '수업 신청과 승인',
    summary: '{member}·보호자가 신청한 수업을 승인하고, 대기와 취소 요청을 처리합니다.',
    displaySummary: '신청 상태를 확인하고 승인하거나 반려하세요.',
    keywords: ['신청', '접수', '승인', '반려', '대기', '정원', '취소 요청', '마감', '수강 확정', '특강'],
    steps: [
      {
        title: '신청할 수업을 고르세요',
        text: '신청할 수 있는 수업에는 ‘신청하기’가 있습니다. 정원이 찼다면 ‘대기 신청하기’로 기다릴 수 있습니다. 신청 상태는 ‘내 신청 내역’에서 확인하세요.',
        diagram: {
          kind: 'branch',
          items: [
            { icon: 'i-lucide-clipboard-list', title: '수업 신청' },
            { icon: 'i-lucide-circle-check', title: '수강 확정', text: '자리가 있고 승인되었습니다' },
            { icon: 'i-lucide-hourglass', title: '대기', text: '정원이 찼습니다' },
          ],
        },
      },
      {
        title: '교육기관은 신청을 처리합니다',
        text: '수업의 ‘신청 관리’에서 승인하거나 사유를 적어 반려하세요. 자리가 나면 대기자를 확정할 수 있습니다. 취소 요청은 납부를 확인한 다음 처리하세요.',
        notes: ['신청을 취소해도 결제가 자동으로 취소되지는 않습니다.'],
      },
    ],
    tips: [
      '접수를 멈추려면 ‘신청 관리’의 ‘신청 안내’에서 ‘신청 접수 마감’을 누르세요. 이미 들어온 신청은 그대로 남습니다.',
    ],
    relatedIds: ['core-lesson-form', 'core-lessons', 'core-payments'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/lesson/LessonApplications.vue', 'src/components/lesson/applications/'],
  },
}
