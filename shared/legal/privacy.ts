/*
 * Builds the privacy policy as data: an opening, nine sections and closing notes, with the
 * operator's contacts and the address of the deletion guide filled in. Nothing is read from
 * outside the arguments and the constants here, so the same contacts give the same text. An empty
 * phone number or mail address makes its line empty, and the filter in section 8 then drops it,
 * while the officer's name is shown in any case. Bold text and links are marks that readInline
 * parses later. The numbers are part of the headings, so a new section in between means
 * renumbering those after it.
 */
import type { LegalDocument, OperatorContacts } from './document.ts'

/** Public authorities to which people can complain. They are the same for every installation. */
const REPORT_CENTRE = 'https://privacy.kisa.or.kr'
/**
 * Ends up inside a link mark, where readInline stops at a space or a closing parenthesis, so an
 * address here must contain neither.
 */
const PROSECUTORS = 'https://www.spo.go.kr'
/**
 * Like the two above it starts with http, which makes the static page open it in a new tab.
 */
const CYBER_POLICE = 'https://ecrm.police.go.kr'

/**
 * Periods for which records are kept after an account is gone. Section 3 lists them as they stand,
 * and the deletion guide puts "법령에 따라 보관: " before each, so an entry must read well both ways and
 * a change shows in both documents. Each is plain text in the form "records: period" and becomes
 * one list item.
 */
export const RETENTION = [
  '계약 또는 청약철회에 관한 기록: 5년',
  '대금 결제 및 재화 등의 공급에 관한 기록: 5년',
  '소비자 불만 또는 분쟁 처리에 관한 기록: 3년',
]

/** `deletionGuide` is the address of the guide for people who cannot sign in. */
export const privacyPolicy = (contacts: OperatorContacts, deletionGuide: string): LegalDocument => ({
  opening:
    '**오르베나**(이하 "회사")는 이용자의 개인정보를 소중히 여기며 관련 법령을 지킵니다. 이 방침은 회사가 어떤 개인정보를 왜 처리하고 어떻게 보호하는지 알려 드립니다.',
  sections: [
    {
      heading: '1. 수집하는 개인정보 항목',
      blocks: [
        {
          list: [
            '**가입할 때 필요한 정보**: 아이디, 비밀번호, 이름, 전화번호, 이메일',
            '**자동으로 수집되는 정보**: 접속 기록, IP 주소, 쿠키, 기기와 브라우저 정보',
            '**기능을 이용하며 입력하는 정보**: 회원·보호자·직원의 연락처와 프로필, 수업·출결·수납 기록, 교육기관의 계좌 정보',
            '**이용자가 작성하거나 첨부하는 자료**: 메모, 상담 내용, 사진, 파일, 문의 내용',
            '**기능 제공과 보안에 필요한 정보**: 푸시 알림 토큰, 기기 식별 정보, 생체인증 로그인 등록 정보',
          ],
        },
        '모든 항목을 모든 이용자에게 받지는 않으며, 이용하는 기능에 필요한 정보만 처리합니다. 앱에 보이는 연락처·일정·메시지는 교육기관이 서비스에 입력한 업무 자료이며, 휴대폰의 주소록·캘린더·문자를 가져오지 않습니다.',
      ],
    },
    {
      heading: '2. 개인정보 수집 목적',
      blocks: [
        {
          list: [
            '회원 관리: 본인 확인, 계정 보호, 문의 응대와 공지 전달',
            '기능 제공: 회원·수업·출결·수납·알림 등 교육기관 운영 기능',
            '마케팅 안내: 선택 동의한 이용자에게 새 기능과 혜택 안내',
            '이용 통계: 별도로 선택 동의한 이용자의 서비스 이용 현황 파악과 개선',
          ],
        },
      ],
    },
    {
      heading: '3. 보유 및 이용 기간',
      blocks: [
        '회사는 회원이 탈퇴하면 개인정보를 지체 없이 파기합니다. 다만 관련 법령에 따라 보관해야 하는 기록은 정해진 기간 동안 보관합니다.',
        { list: RETENTION },
      ],
    },
    {
      heading: '4. 개인정보 파기 절차 및 방법',
      blocks: [
        '수집 목적을 이룬 개인정보는 지체 없이 파기합니다. 전자 파일은 복구할 수 없는 방법으로 삭제합니다.',
      ],
    },
    {
      heading: '5. 개인정보 제3자 제공',
      blocks: [
        '교육기관의 자료는 계정에 부여된 권한에 따라 보입니다. 이용자가 보내는 메시지, 공유하는 파일, 공개하는 결과는 이용자가 선택한 상대에게 전달됩니다.',
        '그 밖에는 업무 위탁, 이용자의 요청이나 동의, 법령에 따른 경우를 제외하고 개인정보를 외부에 제공하지 않습니다.',
      ],
    },
    {
      heading: '6. 개인정보 처리 위탁',
      blocks: [
        '회사는 서비스를 제공하기 위해 다음 외부 서비스를 이용합니다.',
        {
          list: [
            '**Firebase Cloud Messaging**: 앱 푸시 알림 발송',
            '**Google Drive**: 교육기관이 연결한 드라이브에 첨부파일 보관',
            '**팝빌**: 문자와 알림톡 발송',
            '**결제선생**: 교육비 청구서 발송과 납부 확인',
            '**부트페이**: 웹에서 하는 카드 결제',
            '**OpenAI**: AI 도움말에 입력한 질문의 답변 생성. 비밀번호나 민감한 정보는 입력하지 마세요.',
          ],
        },
        '개인정보는 암호화된 통신으로 전송하고, 권한이 있는 사람만 접근하도록 관리합니다.',
        '이용 통계는 선택 동의한 경우에만 Google Analytics로 보냅니다. 방문한 화면의 종류와 이용 흐름을 보내며, 이름·연락처·입력한 내용·회원 자료는 보내지 않습니다. 동의 여부는 앱 설정의 "이용 통계 설정"에서 언제든지 바꿀 수 있고, 동의를 철회하면 이후의 전송이 중단됩니다.',
        '이용 통계의 제공자는 Google이며 보관 기간은 14개월입니다. 서버에 남는 동의 확인 정보는 90일, 전송 기록은 최대 365일 동안 보관합니다. 설치형 Android 앱에서는 이용 통계를 수집하지 않습니다.',
      ],
    },
    {
      heading: '7. 이용자 권리 및 행사 방법',
      blocks: [
        '이용자는 언제든지 자신의 개인정보를 열람·수정·삭제할 수 있습니다. 계정 설정에서 직접 수정하거나 탈퇴할 수 있으며, 개인정보 보호 책임자에게 요청할 수도 있습니다.',
        `로그인할 수 없는 경우에는 [계정 및 데이터 삭제 요청 안내](${deletionGuide})를 확인해 주세요.`,
      ],
    },
    {
      heading: '8. 개인정보 보호 책임자',
      blocks: [
        {
          list: [
            `이름: ${contacts.privacyOfficer}`,
            contacts.privacyPhone && `전화번호: ${contacts.privacyPhone}`,
            contacts.privacyEmail && `이메일: [${contacts.privacyEmail}](mailto:${contacts.privacyEmail})`,
          ].filter(Boolean),
        },
      ],
    },
    {
      heading: '9. 기타 참고 기관',
      blocks: [
        '개인정보 침해에 대한 신고나 상담이 필요하면 다음 기관에 문의할 수 있습니다.',
        {
          list: [
            `[개인정보침해신고센터](${REPORT_CENTRE})`,
            `[대검찰청](${PROSECUTORS})`,
            `[경찰청 사이버수사국](${CYBER_POLICE})`,
          ],
        },
      ],
    },
  ],
  closing: [
    '※ 본 방침은 2025년 3월 2일부터 시행됩니다.',
    '이용 통계의 제공자·보관 기간 안내는 2026년 10월 2일에 보완했습니다.',
    '앱의 처리 항목·외부 연동·삭제 요청·연락처 안내는 2026년 10월 18일에 보완했습니다.',
  ],
})
