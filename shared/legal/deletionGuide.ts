/*
 * Builds the guide to having an account deleted, and the mailto link that starts such a request.
 * Both use one subject, so the words that the guide asks for match those that the link fills in.
 * The retention periods come from the privacy policy's own list.
 */
import type { LegalDocument, OperatorContacts } from './document.ts'
import { RETENTION } from './privacy.ts'

const SUBJECT = '오르베나 계정 삭제 요청'

/**
 * Without an address the result is empty, which callers can test. Encoding turns the spaces of the
 * subject into %20.
 */
export const deletionMail = ({ deletionEmail }: OperatorContacts) =>
  deletionEmail && `mailto:${deletionEmail}?subject=${encodeURIComponent(SUBJECT)}`

/**
 * The link to the policy in the web client appears only if that client's address is set.
 */
export const deletionGuide = (contacts: OperatorContacts): LegalDocument => ({
  opening: '앱을 이미 삭제했거나 로그인할 수 없는 경우에도 이메일로 계정과 데이터 삭제를 요청할 수 있습니다.',
  sections: [
    {
      heading: '요청 방법',
      blocks: [
        {
          isNumbered: true,
          list: [
            `메일 제목에 "${SUBJECT}"이라고 적어 주세요.`,
            '본문에 가입한 아이디와 이름, 가입할 때 쓴 이메일 또는 전화번호, 삭제를 원하는 범위(계정 전체 또는 일부 데이터)를 적어 주세요.',
            '회사가 본인 여부를 확인한 뒤 삭제하고 결과를 회신합니다.',
          ],
        },
        '**비밀번호, 인증번호, 신분증 사본, 카드 번호는 보내지 마세요.** 회사는 이런 정보를 요구하지 않습니다.',
      ],
    },
    {
      heading: '앱 또는 웹에서 직접 삭제하기',
      blocks: [
        '로그인한 뒤 계정 설정을 열고 계정 삭제를 선택한 다음 비밀번호를 확인하면 바로 삭제됩니다. 휴대폰에서 앱만 지우면 계정과 데이터는 삭제되지 않습니다.',
      ],
    },
    {
      heading: '삭제되는 데이터와 보관될 수 있는 데이터',
      blocks: [
        {
          list: [
            '계정 정보(아이디, 이름, 이메일, 전화번호)와 로그인 정보, 등록된 기기 정보는 삭제됩니다.',
            '교육기관이 직접 보관하는 회원·수업·수납 기록은 해당 교육기관에 삭제를 요청해 주세요.',
            ...RETENTION.map((period) => `법령에 따라 보관: ${period}`),
          ],
        },
      ],
    },
  ],
  closing: [
    '계정은 유지하고 일부 데이터만 삭제하려면 메일 본문에 삭제할 데이터를 구체적으로 적어 주세요.',
    ...(contacts.webClientUrl ? [`[개인정보 처리방침](${contacts.webClientUrl}/privacy)`] : []),
    '안내일: 2026년 10월 18일',
  ],
})
