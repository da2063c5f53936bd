/*
 * Checks that a form or dialog somebody is working in survives a failed reload of the staff rights
 * but goes away once the rights are really gone. Each case signs in, mounts one page and runs a
 * function that opens something and hands back an element of it. Whether that element is still in
 * the document is what both halves of the test look at, so the failure has to come before the
 * withdrawal.
 */
import { expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { sendEvent } from '@/core/events'
import AssignmentForm from '@/extensions/assignments/AssignmentForm.vue'
import { staffAccess } from '../../local-server/tables/centers'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { button, press, says } from '../../tests/page'
import AttendanceList from './lesson/attendance/AttendanceList.vue'
import LessonList from './lesson/LessonList.vue'
import MemberList from './member/MemberList.vue'
import ProspectList from './member/prospect/ProspectList.vue'
import StaffForm from './staff/StaffForm.vue'
import StaffList from './staff/StaffList.vue'

const server = useLocalServer()
/**
 * The rejection makes waitFor try again until the element exists, and its text names the missing
 * selector when time runs out.
 */
const find = <Found extends HTMLElement = HTMLInputElement>(selector: string) =>
  vi.waitFor(() => document.querySelector<Found>(selector) ?? Promise.reject(new Error(`no ${selector}`)))

/** Opens the first name of a list for quick editing. */
async function editName() {
  await press('더보기')
  await press('빠른 편집')
  await press(/이름 편집/, await find('tbody tr'))
  // Leaves out checkboxes, since a row's selection box is an input too and would match first.
  return find('tbody input:not([type=checkbox])')
}
async function registerMakeup() {
  await press('보강')
  await press('보강 등록')
  await says('보강할 수업')
  await settled()
  return find('[role=dialog] textarea, [role=dialog] input')
}
async function chooseMember() {
  ;(await find('tbody input[type=checkbox]')).click()
  // Returns the button that the choice brings up rather than the checkbox that was clicked.
  return vi.waitFor(() => button('일괄 처리'))
}
async function configureLesson() {
  await press('수업 기능 설정', await find('article[aria-label="초등부"]'))
  return find('[role=dialog] fieldset button')
}
const nameField = async () => {
  await says('이름')
  return find('form input')
}

// Columns: name of the case, page, its path, and the function that opens the form or dialog and returns an
// element of it.
it.each<[string, Component, string, () => Promise<HTMLElement>]>([
  ['a quick edit of members', MemberList, 'member', editName],
  ['a choice of members', MemberList, 'member', chooseMember],
  ['a quick edit of prospects', ProspectList, 'prospect', editName],
  ['a quick edit of employees', StaffList, 'staff', editName],
  ['a make-up class', AttendanceList, 'lesson/2/attendance', registerMakeup],
  ["a lesson's functions", LessonList, 'lesson', configureLesson],
  ['an employee', StaffForm, 'staff/create', nameField],
  ['homework', AssignmentForm, 'extensions/assignments/new', () => find('form input')],
])(
  '%s stays open while the rights cannot be loaded again, and closes once they are withdrawn',
  async (_case, page, path, begin) => {
    // Granted before the sign-in, so the rights are already in place when the page loads them.
    const office = server.world.rows(staffAccess, 'A1').get(2)
    office.resources.find(({ key }) => key === 'staff')!.permissions.manage = true
    await server.signIn('staff')
    // Only some pages have the centre as a property.
    const props = 'props' in page && { code: 'A1' }
    // Spreading false adds nothing, so a page without the property gets an empty object.
    await mountApp(page, { ...props }, `/center/A1/${path}`)
    await settled()
    const begun = await begin()

    server.world.faults = [{ route: 'GET /staff/access/', status: 500 }]
    sendEvent('staff-access-updated', { code: 'A1' })
    await settled()
    // An empty list shows that the reload was requested and got the 500. Without this check the
    // test would also pass if the event loaded nothing.
    expect(server.world.faults).toEqual([])
    expect(begun.isConnected).toBe(true)

    // The fault is used up by now, so this reload succeeds and brings an empty list of rights.
    server.world.rows(staffAccess, 'A1').change(2, { resources: [] })
    sendEvent('staff-access-updated', { code: 'A1' })
    await settled()
    await vi.waitFor(() => expect(begun.isConnected).toBe(false))
  },
)
