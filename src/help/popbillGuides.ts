/**
 * Public guides of the messaging service. Kept in a separate file, so that automatic messages can link to them without loading
 * the help.
 */
export const POPBILL_CHANNEL_GUIDE = {
  label: '팝빌 공식 채널 등록 안내',
  url: 'https://developers.popbill.com/guide/kakaotalk/introduction/manage-channel',
}
export const POPBILL_TEMPLATE_GUIDE = {
  label: '팝빌 공식 템플릿 신청 안내',
  url: 'https://developers.popbill.com/guide/kakaotalk/introduction/template-guide',
}
