import { copyOf } from '@/utils/copyOf'
import { todayInSeoul } from '@/utils/dates'
import {
  completeContent,
  createCertificateContent,
  fillCertificatePlaceholders,
  filledValues,
  findValueFields,
  sampleOf,
} from './content'
import type {
  CertificateIssueData,
  CertificateOptions,
  CertificateRecipient,
  CertificateTemplate,
  Id,
} from './records'

export type IssuePayload = Omit<CertificateIssueData, 'pending_request'>
type Basis = Pick<CertificateOptions, 'center_name' | 'today'>

/** Returns the later of the server's date and today: the page may have been open overnight. */
const dayOfIssue = (known = '', now = todayInSeoul()) => (known > now ? known : now)

export const freshIssueData = ({ center_name, today }: Basis): CertificateIssueData => ({
  template_id: null,
  content: createCertificateContent(center_name ?? ''),
  recipients: [],
  values: {},
  issued_on: dayOfIssue(today),
  batch_name: '',
  pending_request: null,
})

/** Fills in missing fields of a draft, a copy or a template. */
export function completeIssueData(given: Partial<CertificateIssueData>, basis: Basis): CertificateIssueData {
  const fresh = freshIssueData(basis)
  const data = copyOf(given)
  return {
    ...fresh,
    ...data,
    content: completeContent(data.content, fresh.content.issuer),
    values: data.values ?? {},
    recipients: (data.recipients ?? []).map((one) => ({ ...one, values: one.values ?? {} })),
  }
}

/** Returns the initial data for a copy of the certificate `source`. With `correct`, the new certificate replaces that one. */
export function toNewIssueData(
  { correction_of_id, correction_reason, ...data }: CertificateIssueData,
  source: Id,
  correct: boolean,
): CertificateIssueData {
  return correct ? { ...data, correction_of_id: source, correction_reason: '' } : data
}

/** Returns the data that the wizard starts with, based on the centre's default template if it has one. */
export function beginWithTemplate(templates: CertificateTemplate[], basis: Basis): CertificateIssueData {
  const template = templates.find(({ is_builtin, is_default }) => !is_builtin && is_default)
  const data = freshIssueData(basis)
  return template ? { ...data, ...contentOfTemplate(template, basis) } : data
}

/** Returns the values of a template that a new certificate starts with. */
export function contentOfTemplate({ id, content }: CertificateTemplate, { center_name }: Basis) {
  const taken = completeContent(content)
  return { template_id: id, content: { ...taken, issuer: taken.issuer || center_name || '' } }
}

/** Fills in the placeholders with the first recipient's values. */
export function fillForFirstRecipient(
  text: string,
  { recipients, values, issued_on }: IssuePayload,
  { center_name }: Pick<Basis, 'center_name'>,
) {
  const [first] = recipients
  return fillCertificatePlaceholders(text, {
    name: first?.name,
    centerName: center_name,
    issuedOn: issued_on,
    values: { ...values, ...filledValues(first?.values) },
  })
}
/** Returns the name under which lists show the certificates that are issued together. */
export const nameOfIssue = (data: IssuePayload, basis: Pick<Basis, 'center_name'>) =>
  data.batch_name || fillForFirstRecipient(data.content.title, data, basis)

export const isContentComplete = ({ content }: Pick<CertificateIssueData, 'content'>) =>
  [content.title, content.body, content.issuer].every((text) => text?.trim())

export type IssueStep = 1 | 2 | 3
export const initialIssueStep = ({ pending_request, recipients }: CertificateIssueData): IssueStep =>
  pending_request || recipients.length ? 3 : 1

const isTyped = ([, text]: [string, string | null]) => text !== '' && text !== null
const withOwnValues = (recipient: CertificateRecipient) => ({
  ...recipient,
  values: Object.fromEntries(Object.entries(recipient.values).filter(isTyped)),
})

/**
 * Builds the data that the server validates, previews and issues. A recipient's empty texts are replaced by
 * the common ones.
 */
export function issuePayload({ pending_request, ...data }: CertificateIssueData): IssuePayload {
  return copyOf({ ...data, recipients: data.recipients.map(withOwnValues) })
}

/** Adds a sample recipient if none has been chosen yet. */
export function previewSample(payload: IssuePayload): IssuePayload {
  if (payload.recipients.length) return payload
  const values = Object.fromEntries(
    findValueFields(payload.content).map((field) => [
      field.key,
      payload.values[field.key]?.trim() ? payload.values[field.key]! : sampleOf(field),
    ]),
  )
  return {
    ...payload,
    values: { ...payload.values, ...values },
    recipients: [{ member_id: null, name: '이름 예시', values: {} }],
  }
}
