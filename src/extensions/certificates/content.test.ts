/*
 * Tests the certificate texts, the data for issuing and the error messages as plain functions,
 * without a server. Most cases start from the default content for one centre and change only the
 * fields they are about.
 */
import { expect, it } from 'vitest'
import { certificatesErrorText, FAILED } from './api'
import {
  applyTemplateText,
  completeContent,
  createCertificateContent,
  fillCertificatePlaceholders,
  findValueFields,
  placeholderProblem,
} from './content'
import { beginWithTemplate, completeIssueData, issuePayload, previewSample } from './issueData'
import type { CertificateLayout, CertificateTemplate } from './records'

const content = createCertificateContent('한빛 태권도')

it('returns the fields of all used placeholders, in the order of the form', () => {
  // `{{GRADE}}` doesn't count, because the pattern accepts only lower-case keys. The grade comes
  // first in the text, but the result follows the order of the form.
  const used = { ...content, title: '{{ grade }} {{GRADE}}', body: '', issuer: '{{award_name}}' }
  expect(findValueFields(used).map(({ key }) => key)).toEqual(['award_name', 'grade'])
  // The default body uses only the recipient's name, which isn't a field to fill in.
  expect(findValueFields(content)).toEqual([])
})

// A blank value keeps the sample text, and an empty name leaves the placeholder as written.
// `constructor` matches the pattern but must not find the property that every object inherits.
it.each([
  ['{{recipient_name}} · {{ issued_on }}', {}, '이름 예시 · 발급일'],
  ['{{award_name}} {{grade}}', { values: { award_name: '으뜸상', grade: ' ' } }, '으뜸상 급수 예시'],
  [
    '{{recipient_name}} {{GRADE}} {{constructor}}',
    { name: '' },
    '{{recipient_name}} {{GRADE}} {{constructor}}',
  ],
])('fills in the placeholders of %s', (text, sample, filled) =>
  expect(fillCertificatePlaceholders(text, sample)).toBe(filled),
)

// Known placeholders are removed first, so only damaged or unknown ones remain to be found. Single
// braces such as `{1}` are ordinary text.
it.each([
  ['{{recipient_name} 님은', '{{recipient_name}'],
  ['{recipient_name}} 님은', 'recipient_name}}'],
  ['{{recipient_name 님은', '{{recipient_name 님은'],
  ['{{recipientname}} 님은', '{{recipientname}}'],
  ['{{ recipient_name }} 님은 {1}조에서', ''],
])('finds a broken placeholder in %s', (text, broken) =>
  expect(placeholderProblem(text)).toBe(
    broken && `‘${broken}’ 부분이 그대로 인쇄됩니다. 지우고 다시 넣어 주세요.`,
  ),
)

it('fills in missing fields of stored content, and takes only the text of an example', () => {
  const layout = { font: 'gothic', show_logo: false } as CertificateLayout
  const stored = completeContent({ title: '수료증', layout })
  // The two stored layout fields win, and the others come from the default layout.
  expect(stored.layout).toMatchObject({ font: 'gothic', show_logo: false, line_height: 1.65, offset_x_mm: 0 })
  const example = { ...content, title: '개근상', body: '축하합니다.' }
  expect(applyTemplateText(stored, example)).toEqual({ ...stored, title: '개근상', body: '축하합니다.' })
})

it('builds the request to issue, and a preview even without recipients', () => {
  const options = { center_name: '한빛 태권도', today: '2026-12-31' }
  const template = (id: number, more: Partial<CertificateTemplate>): CertificateTemplate => ({
    id,
    name: '',
    is_default: true,
    content: { ...content, title: `${id}`, issuer: '' },
    ...more,
  })
  // All three templates are marked as default. The built-in one is first in the list, but the
  // centre's own template 2 is chosen, and its empty issuer becomes the centre's name.
  const begun = beginWithTemplate(
    [template(1, { is_builtin: true }), template(2, {}), template(3, {})],
    options,
  )
  expect(begun).toMatchObject({ template_id: 2, content: { title: '2', issuer: '한빛 태권도' } })

  const data = completeIssueData(
    {
      content: { ...content, body: '{{award_name}} {{grade}}' },
      values: { award_name: '으뜸상', grade: '' },
      recipients: [{ member_id: 1, name: '김하은', values: { award_name: '', grade: '3급' } }],
    },
    options,
  )
  const payload = issuePayload(data)
  expect(payload).not.toHaveProperty('pending_request')
  // The recipient's blank award name is dropped, while the grade of that recipient stays.
  expect(payload.recipients[0]!.values).toEqual({ grade: '3급' })
  // With a recipient present, the very same object comes back. Without one, a sample recipient is
  // added and the blank grade gets its sample text.
  expect(previewSample(payload)).toBe(payload)
  expect(previewSample({ ...payload, recipients: [] })).toMatchObject({
    values: { award_name: '으뜸상', grade: '급수 예시' },
    recipients: [{ member_id: null, name: '이름 예시' }],
  })
})

const refusal = (data: unknown, status = 400) => ({ response: { status, data } })
// Covers a list of problems, a JSON body inside a `Blob`, an HTML page and an error without a
// response. The last two have no readable message and give the fallback.
it.each([
  [
    refusal({ errors: [{ name: '김하은', message: '이름 확인' }, { message: '날짜 확인' }, {}] }),
    '김하은: 이름 확인\n날짜 확인',
  ],
  [refusal(new Blob([JSON.stringify({ detail: '보관된 PDF가 없습니다.' })])), '보관된 PDF가 없습니다.'],
  [refusal('<html><body>502 Bad Gateway</body></html>', 502), FAILED],
  [new Error('Network Error'), FAILED],
])('returns the message for a failed request: %#', async (cause, text) =>
  expect(await certificatesErrorText(cause)).toBe(text),
)
