import { POPBILL_CHANNEL_GUIDE, POPBILL_TEMPLATE_GUIDE } from './popbillGuides'
import type { HelpTexts } from './types'

export const operationArticles: HelpTexts<'operations'> = {
  'core-operations-statistics': {
    title: '운영 통계',
    summary: '{member} 가입과 종료, 상담, 납부 금액을 달마다 비교합니다.',
    displaySummary: '기준 월을 고르면 최근 열두 달의 흐름을 함께 봅니다.',
    keywords: [
      '통계',
      '월별',
      '비교',
      '매출',
      '납부액',
      '가입',
      '종료',
      '퇴원',
      '상담',
      '추이',
      '그래프',
      '전월',
    ],
    steps: [
      {
        title: '기준 월을 고르세요',
        text: '메뉴의 ‘운영 통계’에서 달을 선택하세요. 이번 달은 오늘까지, 지난달은 한 달 전체를 집계합니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-users', title: '{member}', text: '가입과 종료' },
            { icon: 'i-lucide-message-circle', title: '상담', text: '일정과 완료' },
            { icon: 'i-lucide-wallet', title: '수납', text: '금액과 건수, 전월 비교' },
          ],
          note: '이번 달은 오늘까지, 지난달은 한 달 전체를 집계합니다.',
        },
        notes: ['직원은 볼 수 있도록 허용된 통계만 나옵니다.'],
      },
      {
        title: '최근 열두 달의 흐름을 보세요',
        text: '카드마다 최근 열두 달이 막대로 나옵니다. 정확한 숫자는 ‘월별 수치 보기’를 펼쳐 확인하세요.',
        notes: ['납부 금액은 기록한 납부의 합계이며, 실제 입금액이나 이익과 다를 수 있습니다.'],
      },
    ],
    relatedIds: ['core-start', 'core-payments', 'core-consultations'],
    images: [
      {
        src: '/help/statistics.jpg',
        alt: '최근 열두 달의 막대그래프',
        caption: '기준 월은 진하게 표시됩니다.',
        afterStep: 2,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/statistics/OperationsStatistics.vue', 'src/components/statistics/'],
  },
  'core-work-ai': {
    title: '오르베나 AI에게 맡기기',
    summary: '말하듯이 적으면 기록을 찾아 주고, 확인을 받은 다음 업무를 처리합니다.',
    displaySummary: '저장하기 전에 항상 먼저 확인합니다.',
    keywords: ['AI', '인공지능', '비서', '질문', '명령', '자동', '검색', '등록', '대화', '요청'],
    steps: [
      {
        title: '이름과 할 일을 한 문장으로 적으세요',
        text: '대시보드나 위쪽의 ‘오르베나 AI’에 “김하늘 이번 달 출석을 알려줘”처럼 적고 ‘요청하기’를 누르세요. 무엇을 부탁할지 모르겠으면 ‘요청 예시’에서 고르세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-message-circle', title: '요청하기' },
            { icon: 'i-lucide-eye', title: '바뀔 내용 확인' },
            { icon: 'i-lucide-check', title: '저장' },
          ],
          note: '“김하늘 이번 달 출석을 알려줘”처럼 적으세요.',
        },
      },
      {
        title: '바뀔 내용을 확인하고 저장하세요',
        text: '정보를 바꾸는 요청은 무엇이 어떻게 바뀌는지 먼저 보여 줍니다. 맞으면 확인 버튼을 누르고, 아니면 취소하세요. 확인은 10분 동안 유효합니다.',
        notes: ['같은 이름이 여러 명이면 전화번호 뒷자리나 {member}번호를 함께 적으세요.'],
      },
    ],
    tips: ['AI의 답변은 틀릴 수 있습니다. 중요한 내용은 해당 화면에서 다시 확인하세요.'],
    relatedIds: ['core-start', 'core-members'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/work-ai/'],
  },
  'core-list-controls': {
    title: '목록을 내게 맞게 보기',
    summary: '정렬, 표시 항목, 보기 방식을 바꾸고 엑셀로 내려받습니다.',
    displaySummary: '모든 목록에서 같은 방법으로 씁니다.',
    keywords: [
      '목록',
      '정렬',
      '순서',
      '표시 항목',
      '열',
      '카드',
      '리스트',
      '엑셀',
      '다운로드',
      '표시 개수',
      '빠른 편집',
      '선택',
    ],
    steps: [
      {
        title: '순서와 보기 방식을 정하세요',
        text: '목록 오른쪽 위에서 정렬 순서와 표시 개수를 고르고, 그 옆의 ‘표시 설정’에서 보일 항목과 보기 방식을 정하세요. 고른 보기는 이 브라우저에 저장됩니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-arrow-down-up', title: '정렬', text: '이름순, 최근순' },
            { icon: 'i-lucide-columns-3', title: '표시 설정', text: '필요한 항목만' },
            { icon: 'i-lucide-download', title: '엑셀 다운로드', text: '전체 또는 선택한 것' },
          ],
          note: '목록 오른쪽 위에 있습니다. 휴대폰에서는 더보기 메뉴를 여세요.',
        },
      },
      {
        title: '선택해서 한 번에 처리하세요',
        displayText: '선택은 다음 페이지로 넘어가도 유지됩니다.',
        text: '줄 앞의 네모를 눌러 선택하고 ‘일괄 처리’에서 할 일을 고르세요. 선택은 다음 페이지로 넘어가도 유지됩니다. 선택한 수가 적힌 버튼에서 모두 풀 수 있습니다.',
        notes: ['조건이 걸려 있으면 ‘필터’에 그 개수가 표시됩니다. 찾는 것이 없다면 조건부터 확인하세요.'],
      },
      {
        title: '표에서 바로 고치세요',
        text: '{member}, 예비 {member}, 직원 목록에서는 더보기 메뉴의 ‘빠른 편집’을 켜고 칸에서 바로 고칠 수 있습니다. 여러 줄을 고친 다음 한 번에 저장하세요.',
      },
    ],
    relatedIds: ['core-members', 'core-payments'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/common/table/', 'src/composables/quick-edit/'],
  },
  'core-staff': {
    title: '직원 등록과 계정 연결',
    summary: '함께 일하는 사람을 등록하고 각자의 계정으로 들어오도록 초대합니다.',
    displaySummary: '등록하고, 권한을 정하고, 초대하세요.',
    keywords: [
      '직원',
      '강사',
      '선생님',
      '기사',
      '입사',
      '퇴사',
      '급여',
      '초대',
      '계정',
      '엑셀 업로드',
      '직급',
    ],
    steps: [
      {
        title: '직원 정보를 등록하세요',
        text: '직원 목록에서 ‘직원 등록’을 누르고 이름과 연락처, 직급을 입력하세요. 급여와 계좌는 필요할 때만 적으면 됩니다.',
      },
      {
        title: '권한을 먼저 정하고 초대하세요',
        text: '직원 이름을 누르고 ‘자세히 보기’로 상세 화면을 여세요. ‘권한’ 탭에서 할 수 있는 일을 저장한 다음, 위쪽의 ‘초대’를 누르고 링크를 전달하면 직원이 자기 계정으로 연결합니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-user-plus', title: '직원 등록' },
            { icon: 'i-lucide-shield-check', title: '권한 저장' },
            { icon: 'i-lucide-link-2', title: '초대 링크 전달', text: '72시간 유효' },
          ],
          note: '상세 화면의 ‘권한’ 탭에서 저장한 다음 위쪽의 ‘초대’를 누르세요.',
        },
      },
      {
        title: '그만두면 퇴사로 처리하세요',
        text: '직원 수정에서 상태를 퇴사로 바꾸면 더 이상 업무 화면에 들어올 수 없습니다. 지난 기록에는 이름이 그대로 남습니다.',
      },
    ],
    relatedIds: ['core-staff-permissions', 'core-staff-dashboard', 'extension-employment-contracts'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/staff/', 'src/components/staff/'],
  },
  'core-staff-permissions': {
    title: '직원 권한',
    summary: '직원마다 볼 수 있는 화면과 할 수 있는 일을 정합니다.',
    displaySummary: '기능마다 조회와 관리 권한을 따로 줍니다.',
    keywords: ['권한', '접근', '허용', '제한', '보안', '담당', '관리자', '조회', '보기', '수정'],
    steps: [
      {
        title: '직원 상세의 ‘권한’ 탭을 여세요',
        text: '기본 기능과 확장기능에서 허용할 일을 선택하고 저장하세요. 담당하는 수업만 보게 하려면 ‘대상 범위’를 담당으로 바꾸세요.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-eye', title: '조회', text: '확인만 합니다' },
            { icon: 'i-lucide-pencil', title: '관리', text: '등록하고 바꿉니다' },
          ],
        },
        notes: [
          '관리자 계정은 모든 권한을 가지며 여기에서 바꿀 수 없습니다.',
          '계정이 여러 개인 직원은 계정마다 권한을 정합니다.',
        ],
      },
      {
        title: '바뀐 권한은 바로 적용됩니다',
        text: '직원이 화면을 보고 있어도 다음 화면부터 새 권한이 적용됩니다. 직원에게 필요한 메뉴가 보이지 않으면 이 탭을 확인하세요.',
      },
    ],
    relatedIds: ['core-staff', 'core-staff-dashboard'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/components/staff/StaffPermissionsTab.vue'],
  },
  'core-payments': {
    title: '납부 등록과 정정',
    summary: '받은 교육비를 기록하고 다음 납부일과 남은 횟수를 관리합니다.',
    displaySummary: '이미 받은 돈을 기록하는 화면입니다. 결제는 일어나지 않습니다.',
    keywords: [
      '납부',
      '수납',
      '교육비',
      '수업료',
      '회비',
      '기간제',
      '횟수제',
      '잔여',
      '다음 납부일',
      '환불',
      '정정',
      '삭제',
    ],
    steps: [
      {
        title: '누구의 어떤 수업인지 고르세요',
        text: '메뉴의 ‘수납’에서 ‘납부 등록’을 누르고 대상과 수업을 선택하세요. 여러 수업을 한 번에 냈다면 ‘항목 추가’를 누르세요.',
      },
      {
        title: '기간으로 받을지 횟수로 받을지 정하세요',
        text: '기간제는 다음 납부일을, 횟수제는 등록 횟수를 적습니다. 남은 횟수가 있으면 이번 횟수에 더해집니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-calendar-days', title: '기간제', text: '다음 납부일까지' },
            { icon: 'i-lucide-ticket', title: '횟수제', text: '정한 횟수만큼' },
            { icon: 'i-lucide-package', title: '일회성', text: '교재비처럼 한 번만' },
          ],
        },
        notes: ['예약한 수업에 출석하면 횟수가 자동으로 줄어듭니다. 예약 없는 출석은 줄어들지 않습니다.'],
      },
      {
        title: '잘못 적었다면 정정하세요',
        text: '목록의 줄 끝에 있는 연필을 눌러 금액이나 날짜를 고치세요. 기간을 늘리거나 횟수를 더하는 일은 정정이 아니라 새 납부 등록으로 하세요. 바꾼 기록은 더보기 메뉴의 ‘변경 기록’에 남습니다.',
        notes: ['수업마다 가장 최근 납부만 정정하거나 삭제할 수 있습니다.'],
      },
    ],
    tips: ['저장하면 보호자에게 납부 완료 알림을 보낼지 묻습니다. 보내지 않아도 기록은 남습니다.'],
    relatedIds: ['core-delinquent', 'core-bills', 'core-member-detail'],
    images: [
      {
        src: '/help/payment-list.jpg',
        alt: '수업별 납부 목록',
        caption: '수업마다 가장 최근 납부가 보입니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/payment/', 'src/components/payment/form/', 'src/components/payment/correction/'],
  },
  'core-bills': {
    title: '카드 결제 청구서',
    summary: '결제선생으로 청구서를 보내고, 결제되면 납부로 반영합니다.',
    displaySummary: '보호자는 카카오톡에서 결제하고, 납부는 자동으로 기록됩니다.',
    keywords: [
      '청구서',
      '청구',
      '결제선생',
      '카드',
      '카카오톡',
      '쌤포인트',
      '파기',
      '취소',
      '재발송',
      '승인',
    ],
    conditions: ['환경 설정에서 결제선생 연동을 마쳐야 합니다.'],
    steps: [
      {
        title: '청구서를 보내세요',
        text: '‘수납’ 화면의 ‘청구 내역’에서 ‘청구서 보내기’를 누르고 대상과 수업, 금액, 청구 사유를 확인하세요. 보내면 교육기관의 쌤포인트가 차감됩니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-receipt-text', title: '청구서 발송' },
            { icon: 'i-lucide-smartphone', title: '보호자 결제', text: '카카오톡' },
            { icon: 'i-lucide-wallet', title: '납부 반영' },
          ],
          note: '‘수납’의 ‘청구 내역’에서 ‘청구서 보내기’를 누르세요.',
        },
      },
      {
        title: '결과가 분명하지 않으면 ‘상태 확인’을 누르세요',
        text: '발송 결과를 확인하지 못했다면 새로 보내기 전에 ‘상태 확인’을 누르세요. 이미 전달된 청구서를 다시 보내면 두 번 결제될 수 있습니다.',
      },
      {
        title: '잘못 보냈다면 파기하거나 취소하세요',
        text: '아직 결제하지 않은 청구서는 파기하고, 결제된 청구서는 결제를 취소하세요. 취소한 다음에는 기간과 횟수를 어떻게 할지 정리합니다.',
      },
    ],
    relatedIds: ['core-payments', 'core-settings', 'core-delinquent'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/payment/PayssamInvoiceList.vue', 'src/components/payment/invoice/'],
  },
  'core-delinquent': {
    title: '납부 대상 확인과 안내',
    summary: '기간이 지났거나 횟수가 얼마 남지 않은 사람을 찾아 안내를 보냅니다.',
    displaySummary: '실제 미납액이 아니라, 다시 납부할 때가 된 사람의 목록입니다.',
    keywords: ['미납', '연체', '만료', '재등록', '잔여 부족', '횟수 소진', '납부 안내', '독촉', '대상'],
    steps: [
      {
        title: '왜 목록에 있는지 확인하세요',
        text: '‘수납’ 화면의 ‘납부·재등록 대상’을 여세요. 이름마다 기간 만료, 횟수 소진, 잔여 부족 가운데 하나가 표시됩니다. 수업마다 가장 최근 납부만 기준으로 삼습니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-calendar-x', title: '기간 만료', text: '다음 납부일이 지남' },
            { icon: 'i-lucide-ticket', title: '횟수 소진', text: '0회 또는 유효기간 지남' },
            { icon: 'i-lucide-hourglass', title: '잔여 부족', text: '1~3회 남음' },
          ],
          note: '‘수납’의 ‘납부·재등록 대상’에서 볼 수 있습니다.',
        },
      },
      {
        title: '선택해서 안내를 보내세요',
        text: '안내할 사람을 선택하고 ‘알림 전송’을 누르세요. 사람마다 설정된 방식으로 전송하고, 누구에게 보내지 못했는지도 알려 줍니다.',
        notes: ['이미 받은 교육비는 납부 등록을 해야 목록에서 빠집니다.'],
      },
    ],
    relatedIds: ['core-payments', 'core-bills', 'core-notifications'],
    images: [
      {
        src: '/help/payment-targets.jpg',
        alt: '납부할 때가 된 사람의 목록',
        caption: '기간제와 횟수제를 나누어 봅니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/payment/DelinquentList.vue', 'src/components/payment/delinquent/'],
  },
  'core-notifications': {
    title: '문자 보내기',
    summary: '받는 사람을 고르고 문자를 바로 보내거나 예약합니다.',
    displaySummary: '목록에서 선택해 보내면 번호를 다시 적지 않아도 됩니다.',
    keywords: ['문자', 'SMS', 'LMS', '단체 문자', '공지', '발송', '예약', '발신번호', '포인트', '전화번호'],
    conditions: ['환경 설정에서 팝빌을 연동하고 발신번호를 등록해야 합니다.'],
    steps: [
      {
        title: '받는 사람을 고르세요',
        text: '{member} 목록에서 선택한 다음 ‘일괄 처리’의 ‘문자 보내기’를 누르는 것이 가장 빠릅니다. 메뉴의 ‘알림’에서 ‘문자 발송’을 눌러도 됩니다. ‘전화번호 선택’에서 이름으로 찾거나 번호를 직접 적으세요.',
      },
      {
        title: '내용을 쓰고 바로 보내거나 예약하세요',
        text: '‘즉시’를 고르면 바로 나가고, ‘예약’을 고르면 정한 시각에 나갑니다. 남은 포인트로 몇 건을 보낼 수 있는지 함께 표시됩니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-message-square', title: '짧은 문자', text: '90Byte까지 14원' },
            { icon: 'i-lucide-file-text', title: '긴 문자', text: '2,000Byte까지 34원' },
          ],
        },
        notes: ['한글은 한 글자가 2Byte입니다.'],
      },
    ],
    tips: ['결과가 분명하지 않으면 다시 보내기 전에 ‘발송 내역’을 확인하세요.'],
    relatedIds: ['core-reservations', 'core-alimtalk', 'core-popbill-signup'],
    images: [
      {
        src: '/help/message.jpg',
        alt: '문자 작성 화면',
        caption: '위에는 남은 포인트가 나옵니다.',
        afterStep: 2,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/notification/NotificationSend.vue', 'src/components/notification/send/'],
  },
  'core-reservations': {
    title: '예약 문자와 발송 내역',
    summary: '예약한 문자를 바꾸거나 취소하고, 지난 발송 결과를 확인합니다.',
    displaySummary: '나가기 전에는 언제든지 바꿀 수 있습니다.',
    keywords: ['예약 문자', '예약 발송', '발송 내역', '결과', '실패', '취소', '수정', '자동 메시지', '문구'],
    steps: [
      {
        title: '예약한 문자를 확인하세요',
        text: '메뉴의 ‘알림’을 열면 예약한 문자가 나옵니다. 내용과 시각을 바꾸거나 ‘예약 취소’를 누르세요. 먼저 보내려면 ‘지금 보내기’를 누르세요.',
      },
      {
        title: '지난 문자는 ‘발송 내역’에서 찾으세요',
        text: '더보기 메뉴에서 ‘발송 내역’을 누르면 언제 누구에게 보냈고 결과가 어땠는지 최근 1,000건까지 나옵니다. 엑셀로 내려받을 수도 있습니다.',
      },
      {
        title: '자동으로 나가는 문구를 바꾸세요',
        text: '더보기 메뉴의 ‘알림 메시지 설정’에서 출석, 납부, 차량 알림의 문구를 고치세요. 이름이나 시각이 들어갈 자리는 버튼으로 넣습니다. 잘못 고쳤다면 ‘기본 문구로 되돌리기’를 누르세요.',
      },
    ],
    relatedIds: ['core-notifications', 'core-alimtalk'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/notification/NotificationReservationList.vue', 'src/components/notification/'],
  },
  'core-consultations': {
    title: '상담 기록',
    summary: '상담 일정을 잡고 내용을 남겨 다음 상담에 이어갑니다.',
    displaySummary: '예정, 완료, 취소로 나누어 놓치지 않습니다.',
    keywords: ['상담', '면담', '전화 상담', '일정', '내용', '메모', '완료', '예정', '통계', '학부모'],
    steps: [
      {
        title: '상담할 사람과 날짜를 정하세요',
        text: '‘상담 등록’을 누르고 {member}나 예비 {member}에서 이름을 찾으세요. 아직 하지 않은 상담은 예정으로 저장하세요.',
      },
      {
        title: '마치면 내용을 적고 완료로 바꾸세요',
        text: '목록에서 내용을 누르면 지난 상담을 읽고 고칠 수 있습니다. 여러 건의 상태는 선택해서 한 번에 바꾸세요.',
        notes: ['예정일이 지났는데 완료하지 않은 상담은 더보기 메뉴의 ‘상담 통계’에 나옵니다.'],
      },
    ],
    relatedIds: ['core-prospects', 'core-member-detail', 'core-operations-statistics'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/consultation/', 'src/components/consultation/'],
  },
  'core-transport': {
    title: '통학 차량 운행',
    summary: '차량과 운행 시간을 등록하고, 누가 어디에서 타고 내리는지 기록합니다.',
    displaySummary: '기사는 휴대폰에서 이름을 눌러 승하차를 기록합니다.',
    keywords: ['차량', '셔틀', '버스', '운행', '탑승', '하차', '기사', '노선', '정류장', '회차', '픽업'],
    steps: [
      {
        title: '차량과 운행 시간을 등록하세요',
        text: '‘차량 등록’에서 이름과 담당 기사를 정하고, 이어서 운행 시간을 추가하세요. 기준 시각의 앞뒤 몇 분까지 기록할 수 있는지도 정합니다.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-bus', title: '차량', text: '담당 기사' },
            { icon: 'i-lucide-clock', title: '운행 시간', text: '탑승과 하차' },
            { icon: 'i-lucide-map-pin', title: '탑승자', text: '요일과 위치' },
          ],
          note: '‘차량 등록’에서 시작하고, 이어서 운행 시간을 등록하세요.',
        },
      },
      {
        title: '탑승자의 요일과 위치를 정하세요',
        text: '‘탑승자’ 탭의 ‘탑승자 등록’에서 요일마다 타는 차량과 시간, 위치를 입력하세요. 요일마다 같다면 한 요일을 적고 ‘요일 복사’로 나머지에 적용하세요.',
      },
      {
        title: '운행할 때 이름을 누르세요',
        text: '기사의 첫 화면에서 ‘승하차 처리’를 누르면 명단이 나옵니다. 타고 내릴 때 이름 옆 버튼을 누르면 보호자에게 알림이 전송됩니다. 잘못 눌렀다면 같은 자리에서 취소하세요.',
        notes: ['연결이 끊겨도 걱정하지 마세요. 기록되지 않은 이름은 ‘대기’로 남아 있습니다.'],
      },
    ],
    relatedIds: ['core-staff-permissions', 'core-member-detail', 'core-notifications'],
    images: [
      {
        src: '/help/driver.jpg',
        alt: '휴대폰에서 본 기사 화면',
        caption: '‘승하차 처리’를 누르면 명단이 열립니다.',
        afterStep: 3,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/transport/', 'src/components/transport/'],
  },
  'core-schedule': {
    title: '일정 달력',
    summary: '휴관, 행사, 회의 같은 일정을 달력에 적고 볼 사람을 정합니다.',
    displaySummary: '공개 범위에 따라 {member}에게도 보입니다.',
    keywords: ['일정', '달력', '캘린더', '휴관', '방학', '행사', '회의', '반복', '공개', '공휴일'],
    steps: [
      {
        title: '날짜를 고르고 일정을 등록하세요',
        text: '달력에서 날짜를 누르고 ‘일정 등록’을 누르세요. 매주 반복하는 일정은 ‘반복’의 ‘설정’을 누르고 요일과 종료일을 정하세요.',
      },
      {
        title: '누가 볼지 정하세요',
        text: '나만 보거나, 직원과 함께 보거나, {member}·보호자에게 공개할 수 있습니다. 공개한 일정은 보호자의 첫 화면에도 나옵니다.',
        diagram: {
          kind: 'compare',
          items: [
            { icon: 'i-lucide-lock', title: '나만' },
            { icon: 'i-lucide-users', title: '직원' },
            { icon: 'i-lucide-globe', title: '기관 전체', text: '{member}·보호자까지' },
          ],
          note: '‘공개 범위’에서 고르세요.',
        },
        notes: ['반복 일정을 지울 때는 그 일정만 지울지 반복 전체를 지울지 묻습니다.'],
      },
    ],
    relatedIds: ['core-start', 'core-member-portal'],
    images: [
      {
        src: '/help/schedule.jpg',
        alt: '월간 일정 달력',
        caption: '날짜를 누르면 그날의 일정이 나옵니다.',
        afterStep: 1,
        fullWidth: true,
      },
    ],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/schedule/', 'src/components/schedule/'],
  },
  'core-alimtalk': {
    title: '카카오 알림톡 사용하기',
    summary: '팝빌에서 채널과 템플릿을 승인받아 출결·납부 알림을 카카오톡으로 보냅니다.',
    displaySummary: '승인받은 메시지만 알림톡으로 나갑니다.',
    keywords: [
      '알림톡',
      '카카오톡',
      '카톡',
      '템플릿',
      '채널',
      '승인',
      '심사',
      '팝빌',
      '발신프로필',
      '친구톡',
    ],
    conditions: ['팝빌에 연동회원으로 가입하고 환경 설정에서 계정을 연결해야 합니다.'],
    steps: [
      {
        title: '팝빌에서 채널을 등록하세요',
        text: '카카오톡 채널을 만들고 팝빌에 등록하세요. 채널이 있어야 알림톡을 보낼 수 있습니다.',
        links: [POPBILL_CHANNEL_GUIDE],
      },
      {
        title: '보낼 메시지의 템플릿을 신청하세요',
        text: '출결, 납부, 차량처럼 보낼 내용마다 템플릿을 신청하세요. 심사에서 승인된 템플릿만 쓸 수 있습니다.',
        links: [POPBILL_TEMPLATE_GUIDE],
        notes: ['반려되면 팝빌에서 사유를 확인하고 문구를 고쳐 다시 신청하세요.'],
      },
      {
        title: '오르베나에서 템플릿을 고르세요',
        text: '환경 설정에서 ‘알림 메시지 설정’을 누르고, ‘카카오 알림톡’ 탭에서 항목마다 템플릿을 고르세요. 그다음 같은 화면의 알림 방식을 ‘알림톡’으로 바꾸고 저장하세요.',
        diagram: {
          kind: 'flow',
          items: [
            { icon: 'i-lucide-message-circle', title: '채널 등록' },
            { icon: 'i-lucide-badge-check', title: '템플릿 승인' },
            { icon: 'i-lucide-settings', title: '알림 방식 선택' },
          ],
          note: '환경 설정의 ‘알림 메시지 설정’에서 고르세요.',
        },
      },
    ],
    relatedIds: ['core-popbill-signup', 'core-notifications', 'core-settings'],
    verifiedAt: '2026-12-30',
    sourceFiles: [
      'src/components/notification/NotificationSettingModal.vue',
      'src/components/center/settings/AlertFields.vue',
    ],
  },
  'core-staff-dashboard': {
    title: '직원의 첫 화면',
    summary: '담당 수업과 오늘 일정, 맡은 업무를 한 화면에서 시작합니다.',
    displaySummary: '허용된 업무만 나옵니다.',
    keywords: ['직원', '강사', '첫 화면', '홈', '담당 수업', '내 업무', '오늘 일정', '바로가기', '권한'],
    steps: [
      {
        title: '담당 수업에서 바로 출석을 여세요',
        text: '첫 화면에 담당하는 수업이 나옵니다. 수업 옆의 버튼을 누르면 출결 화면이 열립니다. 담당 수업이 보이지 않으면 관리자에게 배정을 요청하세요.',
      },
      {
        title: '필요한 업무는 ‘내 업무’에서 찾으세요',
        text: '상담, 차량, 납부처럼 사용할 수 있는 업무만 나옵니다. 필요한 것이 없다면 관리자에게 권한을 요청하세요.',
      },
    ],
    relatedIds: ['core-attendance', 'core-schedule', 'core-list-controls'],
    verifiedAt: '2026-12-30',
    sourceFiles: ['src/pages/staff/StaffDashboard.vue', 'src/components/staff/home/'],
  },
}
