import { expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { request } from '@/api/request'
import ProspectFormModal from '@/components/member/prospect/ProspectFormModal.vue'
import MemberForm from '@/pages/member/MemberForm.vue'
import PaymentDetailEdit from '@/pages/payment/PaymentDetailEdit.vue'
import ScheduleForm from '@/pages/schedule/ScheduleForm.vue'
import StaffForm from '@/pages/staff/StaffForm.vue'
import { employees } from '../local-server/tables/employees'
import { members } from '../local-server/tables/members'
import { payments } from '../local-server/tables/payments'
import { prospects } from '../local-server/tables/prospects'
import { events } from '../local-server/tables/schedule'
import { settled, useLocalServer } from './localServer'
import { mountApp } from './mountApp'
import { button, fill, press } from './page'

// Saving one field must not change the fields that the server hides from this user.

interface Form {
  form: Component
  table: unknown
  id: number
  address: string
  /** The path that loads and saves the record. */
  path: string
  /** The label of the edited field, and its name in the record. */
  edited: [label: string, field: string]
  props?: Record<string, unknown>
  save?: string
  /** The user, who may not see everything. */
  account?: string
}
const FORMS: Record<string, Form> = {
  member: {
    form: MemberForm,
    table: members,
    id: 5,
    address: 'member/5/edit',
    path: 'member',
    edited: ['이메일', 'email'],
  },
  employee: {
    form: StaffForm,
    table: employees,
    id: 6,
    address: 'staff/6/edit',
    path: 'staff',
    edited: ['이메일', 'email'],
  },
  event: {
    form: ScheduleForm,
    table: events,
    id: 1,
    address: 'schedule/1/edit',
    path: 'schedule',
    edited: ['메모', 'description'],
  },
  prospect: {
    form: ProspectFormModal,
    table: prospects,
    id: 3,
    address: 'member/prospect',
    path: 'member/prospect',
    edited: ['이메일', 'email'],
    props: { modelValue: true, prospectId: 3 },
    save: '수정',
  },
  payment: {
    form: PaymentDetailEdit,
    table: payments,
    id: 1,
    address: 'payment/details/1/edit',
    path: 'payment/details',
    edited: ['메모', 'memo'],
    props: { detailId: '1' },
    account: 'teacher',
  },
}
/** The record's key, and the fields without which a form can't be saved. The server always sends them. */
const ALWAYS = ['id', 'name', 'title', 'start', 'payment_type']
type Values = Record<string, unknown>
const some = (record: Values, isTold: (place: number) => boolean) =>
  Object.fromEntries(Object.entries(record).filter(([field], at) => ALWAYS.includes(field) || isTold(at)))
const withPrivate = (record: Values, change: (value: string) => string) =>
  Object.fromEntries(
    Object.entries(record).map(([field, value]) => {
      const isPrivate = /tel$|birth|address|resident|bank_number/.test(field)
      return [field, isPrivate && value ? change(String(value)) : value]
    }),
  )
const masked = (record: Values) => withPrivate(record, (value) => value.replace(/.{4}(?=.{3})/, '****'))
const emptied = (record: Values) => withPrivate(record, () => '')

/** Leaves out empty fields: a save may store `null` for a field that was missing. */
const filled = (record: Values) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value != null))

const listsInPart = ({ tags, lesson_schedules, ...record }: Values) => ({
  ...record,
  tags: (tags as unknown[]).slice(1),
  lesson_schedules: (lesson_schedules as unknown[]).slice(1),
})

const server = useLocalServer()
it.each<[string, string, (record: Values) => Values, account?: string]>([
  ...Object.keys(FORMS).flatMap((name): [string, string, (record: Values) => Values][] => [
    [
      name,
      'the first half of its fields',
      (record) => some(record, (at) => at < Object.keys(record).length / 2),
    ],
    [name, 'the other half', (record) => some(record, (at) => at >= Object.keys(record).length / 2)],
    [name, 'masked fields', masked],
  ]),
  ['member', 'emptied fields', emptied],
  ['employee', 'emptied fields', emptied],
  ['member', 'a part of its tags and lessons', listsInPart, 'teacher'],
])('saving a %s with %s changes only the edited field', async (name, _what, shown, account) => {
  const { form, table, id, address, path, edited, props = {}, save = '저장' } = FORMS[name]!
  const [label, field] = edited
  await server.signIn(account ?? FORMS[name]!.account)
  server.world.writes = {}
  const stored = server.world.rows<any>(table as never, 'A1').get(id)
  const whole = await request.get<Values>('A1', `/${path}/${id}/`)
  const before = structuredClone(stored)
  server.world.faults = [{ route: `GET /${path}/{id}/`, status: 200, body: shown(whole), times: Infinity }]
  await mountApp(form, props, `/center/A1/${address}`)
  await vi.waitFor(() => expect(button(save).disabled).toBe(false))
  await settled()
  await fill(label, 'new@example.com')
  await press(save)
  await vi.waitFor(() => expect(stored[field]).toBe('new@example.com'))
  expect(filled({ ...stored, revision: 0 })).toEqual(
    filled({ ...before, [field]: 'new@example.com', revision: 0 }),
  )
})
