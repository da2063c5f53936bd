import { timestampOf } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import {
  ADDRESS,
  ADDRESS_DETAIL_MAX,
  QUICK_EDIT_RESOURCES,
  type QuickEditField,
  type QuickEditResource,
} from './quickEditResources'

export * from './quickEditResources'

const RESOURCES: QuickEditResource[] = Object.values(QUICK_EDIT_RESOURCES)
/** The fields of all lists with quick edit. Their values are compared to find changes and conflicts. */
const COMPARED = [...new Set(RESOURCES.flatMap(({ keys }) => keys))]
const PHONES = new Set(
  RESOURCES.flatMap(({ fields }) => fields.filter(({ type }) => type === 'tel').map(({ key }) => key)),
)
export const isPhoneField = (key: string) => PHONES.has(key)

export type QuickEditValues = Record<string, string>
const SENT_AS_NULL = ['birth', 'driver', 'scheduled_at']

/** Returns a record's fields as normalized text, so that a value in another format doesn't count as a change. */
export function normalizeQuickEditValues(record: Record<string, any>): QuickEditValues {
  return Object.fromEntries(COMPARED.map((key) => [key, normalizeValue(key, record)]))
}

function normalizeValue(key: string, record: Record<string, any>) {
  if (key === 'tag_ids') return tagIds(record).join(',')
  const text = String(record[key] ?? '').trim()
  if (isPhoneField(key)) return text.replace(/-/g, '')
  return key === 'scheduled_at' && isInstant(text) ? new Date(timestampOf(text)).toISOString() : text
}

function tagIds({ tag_ids, tags_detail }: Record<string, any>): number[] {
  const given = tag_ids ?? tags_detail?.map((tag: { id: unknown }) => tag.id) ?? []
  const parts: unknown[] = Array.isArray(given) ? given : String(given).split(',')
  const ids = parts.filter((part) => String(part).trim() !== '').map(Number)
  return [...new Set(ids)].sort((a, b) => a - b)
}

const isInstant = (text: string) =>
  /^\d{4}-\d\d-\d\d[T ]\d\d:\d\d/.test(text) && !Number.isNaN(timestampOf(text))

/** Returns the edited fields with the values to save. */
export function quickEditChanges(
  { keys }: QuickEditResource,
  original: QuickEditValues,
  draft: QuickEditValues,
): QuickEditValues {
  return Object.fromEntries(
    keys.map((key) => [key, normalizeValue(key, draft)]).filter(([key, value]) => value !== original[key!]),
  )
}

/** Returns the fields that one cell edits. */
export const membersOf = ({ key, type }: QuickEditField) => (type === 'address' ? ADDRESS : [key])

/** Whether a cell's value is no longer the one that the user started from. */
export function isQuickEditChanged(
  field: QuickEditField,
  { original, draft }: Record<'original' | 'draft', QuickEditValues>,
) {
  return membersOf(field).some((key) => normalizeValue(key, draft) !== original[key])
}

/** Whether somebody else has changed a field that the user is changing, to a different value. */
export function hasQuickEditConflict(
  resource: QuickEditResource,
  { original, draft, server }: Record<'original' | 'draft' | 'server', QuickEditValues>,
) {
  const wanted = normalizeQuickEditValues(draft)
  const changed = Object.keys(quickEditChanges(resource, original, draft))
  const checked = withCompanions(changed, resource.belongTogether)
  return checked.some((key) => server[key] !== original[key] && server[key] !== wanted[key])
}

const withCompanions = (keys: string[], pair: string[]) =>
  keys.some((key) => pair.includes(key)) ? [...new Set([...keys, ...pair])] : keys

/** Returns the request body: the changes, and the server's last known values, with which it detects conflicts. */
export function quickEditUpdate(changes: QuickEditValues, server: QuickEditValues) {
  const sent = Object.entries(changes).map(([key, value]) => {
    if (key === 'tag_ids') return [key, tagIds(changes)]
    return [key, value === '' && SENT_AS_NULL.includes(key) ? null : value]
  })
  const expected = withCompanions(Object.keys(changes), ADDRESS)
  const seen = expected.map((key) => [key, key === 'tag_ids' ? tagIds(server) : server[key]])
  return { ...Object.fromEntries(sent), expected_values: Object.fromEntries(seen) }
}

type Rule = [key: string, isWrong: (value: string) => boolean, message: string]
const isEmpty = (value: string) => !value
const unlessEmpty = (isRight: (value: string) => boolean) => (value: string) =>
  value !== '' && !isRight(value)
/** Numbers that forward calls (050 and 0303) have 12 digits. All others have at most 11. */
const isPhone = (value: string) => /^(\d{1,11}|050\d{9}|0303\d{8})$/.test(value)
const PHONE_MESSAGE = '전화번호는 숫자 11자리 이하로 입력해 주세요.'

/** Returns error messages by field. Unchanged fields aren't checked. */
export function validateQuickEdit(
  resource: QuickEditResource,
  original: QuickEditValues,
  draft: QuickEditValues,
  disabledFields: readonly string[] = [],
): Record<string, string> {
  const changes = quickEditChanges(resource, original, draft)
  const errors: Record<string, string> = {}
  // If a value breaks several rules, the last message is shown: it is the most specific.
  for (const [key, isWrong, message] of rulesOf(resource))
    if (key in changes && isWrong(changes[key]!)) errors[key] = message
  for (const key of disabledFields)
    if (key in changes) errors[key] = '선택 정보를 다시 조회한 후 저장해 주세요.'
  return errors
}

function rulesOf({ fields }: QuickEditResource): Rule[] {
  const limits = [...fields, { key: 'address_detail', max: ADDRESS_DETAIL_MAX }]
  const title = fields.find(({ key }) => key === 'title')?.label ?? '수업명'
  const isPlace = fields.some(({ key }) => key === 'label')
  return [
    ...limits.map(({ key, max = Infinity }): Rule => [
      key,
      (value) => [...value].length > max,
      `${max}자 이하로 입력해 주세요.`,
    ]),
    ['name', isEmpty, '이름을 입력해 주세요.'],
    ['label', isEmpty, '번호/명칭을 입력해 주세요.'],
    ['location', (value) => isPlace && !value, '위치를 입력해 주세요.'],
    ['title', isEmpty, `${withParticle(title, '을')} 입력해 주세요.`],
    ['color', isEmpty, '색상을 선택해 주세요.'],
    ['category', isEmpty, '분류를 선택해 주세요.'],
    ['status', (value) => !['reserved', 'done', 'cancelled'].includes(value), '상태를 선택해 주세요.'],
    ['scheduled_at', unlessEmpty(isInstant), '올바른 상담일을 입력해 주세요.'],
    ...[...PHONES].map((key): Rule => [key, unlessEmpty(isPhone), PHONE_MESSAGE]),
    [
      'email',
      unlessEmpty((value) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(value)),
      '이메일 형식을 확인해 주세요.',
    ],
    ['gender', unlessEmpty((value) => ['남자', '여자'].includes(value)), '성별을 다시 선택해 주세요.'],
    ['birth', unlessEmpty(isCalendarDate), '올바른 생년월일을 입력해 주세요.'],
  ]
}

function isCalendarDate(text: string) {
  const date = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00:00Z` : '')
  return !Number.isNaN(date.getTime()) && text > '0001' && date.toISOString().startsWith(text)
}
