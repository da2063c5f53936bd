import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { buildRouteCommands } from './routeCommands'
import { useGlobalShortcuts, type RouteCommand, type SystemCommand } from './shortcuts'

test.each([
  [
    'admin',
    'H현황 M회원 목록 L수업 목록 C상담 목록 T차량 관리 T탑승 처리 P수납 목록 N알림 관리 S일정 E직원 목록',
  ],
  [
    'Owner ',
    'H현황 M회원 목록 L수업 목록 C상담 목록 T차량 관리 T탑승 처리 P수납 목록 N알림 관리 S일정 E직원 목록',
  ],
  ['staff', 'H직원 홈 M회원 목록 L수업 목록 C상담 목록 T차량 관리 T탑승 처리 P수납 목록 N알림 관리 S일정'],
  ['instructor', 'H현황 L수업 목록 S일정'],
  ['driver', 'H현황 T탑승 처리 S일정'],
  ['member', 'H내 정보 A내 출석 L내 수업·과제 S일정'],
  ['', ''],
])('shortcuts of %s', (role, expected) => {
  const commands = buildRouteCommands({ centerCode: 'A1', role })
  const keys = commands.flatMap(({ shortcut, label }) => (shortcut ? [shortcut.slice(-1) + label] : []))
  expect(keys.join(' ')).toBe(expected)
})

test('offers only the choice and creation of a centre while there is none', () => {
  const commands = buildRouteCommands({ role: 'admin' })
  expect(commands.map(({ label, to }) => [label, to])).toEqual([
    ['교육기관 선택', '/select-center'],
    ['교육기관 등록', '/select-center/create'],
  ])
})

test('names members in the catalogue by the word of the centre', () => {
  const commands = buildRouteCommands({ centerCode: 'A1', role: 'staff', memberTitle: '멤버' })
  expect(commands.find(({ id }) => id === 'prospect-list')).toMatchObject({
    group: '멤버',
    label: '예비 멤버',
    description: '등록 전 예비 멤버를 관리합니다.',
    to: { name: 'ProspectList', params: { code: 'A1' } },
  })
})

test('runs the action of each shortcut, except in text fields and during Korean input', () => {
  const done: string[] = []
  const wrapper = mount(
    {
      template: '<div><input /><p /></div>',
      setup() {
        useGlobalShortcuts({
          commands: buildRouteCommands({ centerCode: 'A1', role: 'admin' }),
          onExecute: (command: RouteCommand | SystemCommand) => done.push(command.id),
          onOpenHelp: () => done.push('help'),
        })
      },
    },
    { attachTo: document.body },
  )
  function press(init: KeyboardEventInit, target = 'p') {
    done.length = 0
    const event = new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init })
    wrapper.get(target).element.dispatchEvent(event)
    return [done.join(), event.defaultPrevented]
  }
  const ctrlAlt = { ctrlKey: true, altKey: true }

  expect(press({ key: 'T', ...ctrlAlt })).toEqual(['transport-list', true])
  expect(press({ key: 'm', ...ctrlAlt }, 'input')).toEqual(['', false])
  expect(press({ key: 'm', ...ctrlAlt, repeat: true })).toEqual(['', false])
  expect(press({ key: 'm', ...ctrlAlt, isComposing: true })).toEqual(['', false])
  expect(press({ key: 'm', altKey: true, metaKey: true })).toEqual(['', false])
  expect(press({ key: 'F1' }, 'input')).toEqual(['help', true])
  expect(press({ key: 'r', metaKey: true })).toEqual(['reload', true])
  expect(press({ key: 'R', ctrlKey: true, shiftKey: true })).toEqual(['reload-ignoring-cache', true])
  expect(press({ key: 'ArrowLeft', altKey: true }, 'input')).toEqual(['back', true])
  expect(press({ key: 'Escape' })).toEqual(['', false])
  wrapper.unmount()
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'F1' }))
  expect(done).toEqual([])
})
