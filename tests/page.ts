import { flushPromises } from '@vue/test-utils'
import { expect, vi } from 'vitest'

type Name = string | RegExp

/** Returns the buttons, links, tabs and options with this name: their text or, for icon buttons, their label. */
export function buttons(name: Name, within: ParentNode = document) {
  const isMeant = (text?: string | null) =>
    typeof name === 'string' ? text?.trim() === name : name.test(text?.trim() ?? '')
  return [
    ...within.querySelectorAll<HTMLButtonElement>('button, a, [role=menuitem], [role=option], [role=tab]'),
  ].filter((one) => isMeant(one.textContent) || isMeant(one.getAttribute('aria-label')))
}

/** Returns the last button with this name. Dialogs are at the end of the page, so it is the one on top. */
export function button(name: Name, within: ParentNode = document) {
  const found = buttons(name, within).at(-1)
  if (found) return found
  const others = buttons(/./, within).map((one) => one.getAttribute('aria-label') ?? one.textContent!.trim())
  throw new Error(`There is no button ${name}, only: ${others.join(', ')}`)
}

/** Clicks a button as soon as it exists and is enabled. Also sends `mousedown`, to which tabs react. */
export async function press(name: Name, within: ParentNode = document) {
  await vi.waitFor(() => {
    const found = button(name, within)
    if (found.disabled) throw new Error(`The button ${name} is disabled`)
    found.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }))
    found.click()
  })
  await flushPromises()
}

/** Clicks a button twice in quick succession. The test needs `guardDoubleClicks`, as the application has it. */
export async function doubleClick(name: Name, within: ParentNode = document) {
  const found = button(name, within)
  for (const detail of [1, 2]) {
    const click = new MouseEvent('click', { detail, bubbles: true, cancelable: true })
    // However long the page takes, the clicks stay close together.
    Object.defineProperty(click, 'timeStamp', { value: 0 })
    found.dispatchEvent(click)
    await flushPromises()
  }
}

/** Returns the field with this label, which may be visible or only for screen readers. */
export function field(label: string, within: ParentNode = document) {
  const found = [...within.querySelectorAll('label')].findLast((one) => one.textContent.trim() === label)
  const input = found
    ? document.getElementById(found.htmlFor)
    : within.querySelector(`:is(input, textarea)[aria-label="${label}"]`)
  if (!input) throw new Error(`There is no field ${label}`)
  return input as HTMLInputElement
}

/** Types a text into a field as soon as it exists. Dates and times are pasted. */
export async function fill(into: string | HTMLInputElement | HTMLTextAreaElement, text: string) {
  const input = typeof into === 'string' ? await vi.waitFor(() => field(into)) : into
  const segments = input.closest('[data-date-picker-mode]')?.querySelector('[role=group]')
  if (segments) {
    const paste = new Event('paste', { bubbles: true, cancelable: true })
    segments.dispatchEvent(Object.assign(paste, { clipboardData: { getData: () => text } }))
  } else {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }
  await flushPromises()
}

/** Pastes a text into a field. Like a browser, it cuts the text off at the field's limit. */
export const paste = (into: string | HTMLInputElement, text: string) => {
  const input = typeof into === 'string' ? field(into) : into
  return fill(input, input.maxLength < 0 ? text : text.slice(0, input.maxLength))
}

/** Chooses files for the file field. */
export function chooseFiles(files: File[], within: ParentNode = document) {
  const picker = within.querySelector<HTMLInputElement>('input[type=file]')
  if (!picker) throw new Error('There is no place for a file')
  Object.defineProperty(picker, 'files', { configurable: true, value: files })
  picker.dispatchEvent(new Event('change', { bubbles: true }))
}

/** Chooses an option by its text, in a native select or one of the kit. */
export async function choose(list: Element, entry: string) {
  if (list instanceof HTMLSelectElement) {
    await vi.waitFor(() => {
      const names = [...list.options].map(({ text }) => text.trim())
      if (!names.includes(entry)) throw new Error(`There is no ${entry}, only: ${names.join(', ')}`)
      list.selectedIndex = names.indexOf(entry)
    })
    list.dispatchEvent(new Event('change', { bubbles: true }))
  } else {
    const enter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })
    list.dispatchEvent(enter())
    ;(await vi.waitFor(() => button(entry))).dispatchEvent(enter())
  }
  await flushPromises()
}

/** Returns the texts of the toasts, without those that are fading out. */
export const notices = () =>
  [...document.querySelectorAll('[data-state=open] [data-slot=description]')].map((one) => one.textContent)

/** Waits until the page shows a text. */
export const says = (text: string) =>
  vi.waitFor(() => expect(document.body.textContent.replace(/\s+/g, ' ')).toContain(text))
