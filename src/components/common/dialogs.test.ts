import { flushPromises } from '@vue/test-utils'
import { defineComponent, effectScope, h, nextTick, ref, shallowReactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { useAsk } from '@/core/overlay/ask'
import { closeTopOverlay } from '@/core/overlay/overlayHistory'
import type { AuthTokens } from '@/core/session/authSession'
import { pauseSession, sessionPause } from '@/core/session/sessionPause'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { mountApp } from '../../../tests/mountApp'
import { button, fill } from '../../../tests/page'
import AsyncContent from './AsyncContent.vue'
import AsyncModal from './AsyncModal.vue'
import BaseConfirmDialog from './BaseConfirmDialog.vue'
import BaseDatePicker from './BaseDatePicker.vue'
import BaseDialog from './BaseDialog.vue'
import BaseLoadingOverlay from './BaseLoadingOverlay.vue'
import DialogButtons from './DialogButtons.vue'
import ErrorAlert from './ErrorAlert.vue'
import FormFrame from './FormFrame.vue'
import InfoPopover from './InfoPopover.vue'

const dialog = () => document.querySelector<HTMLElement>('[role="dialog"]')
const pressKey = (key: string, options: KeyboardEventInit = {}) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options }),
  )

/** Mounts the component with props that the test can change. */
async function mountWith<Props extends object>(component: object, props: Props) {
  const live = shallowReactive(props)
  await mountApp(defineComponent({ render: () => h(component, live) }))
  await flushPromises()
  return live
}

it('answers each question once, with no for everything but its own button', async () => {
  await mountApp({ render: () => null })
  const [ask, askAbove] = [useAsk(), useAsk()]
  const question = { title: '삭제 확인', confirmText: '삭제' }
  const first = ask(question)
  expect(await ask(question)).toBe(false)
  await flushPromises()
  const above = askAbove({ title: '저장하지 않고 나갈까요?', confirmText: '나가기' })
  await flushPromises()
  button('나가기').click()
  expect(await above).toBe(true)
  button('삭제').click()
  button('삭제').click()
  expect(await first).toBe(true)

  const escaped = ask(question)
  await vi.waitFor(() => expect(document.activeElement?.textContent?.trim()).toBe('취소'))
  pressKey('Escape')
  expect(await escaped).toBe(false)
})

it('answers a `late` question only after it has closed', async () => {
  await mountApp({ render: () => null })
  const answer = useAsk()({ title: '초기화할까요?', late: true })
  await flushPromises()
  button('확인').click()
  expect(await answer).toBe(true)
  expect(dialog()).toBeNull()
})

it('closes a question when the screen that asked is left', async () => {
  await mountApp({ render: () => null })
  const [list, other] = [effectScope(), effectScope()]
  const ask = list.run(useAsk)!
  other.run(useAsk)
  const asked = ask({ title: '삭제 확인' })
  other.stop()
  await flushPromises()
  expect(dialog()?.textContent).toContain('삭제 확인')
  list.stop()
  await flushPromises()
  expect([await asked, await ask({ title: '삭제 확인' }), dialog()]).toEqual([false, false, null])
})

it('asks nothing while the page is covered, and drops the question if nobody signs in again', async () => {
  await mountApp({ render: () => null })
  const ask = useAsk()
  pauseSession('kim')
  const kept = ask({ title: '삭제 확인' })
  await flushPromises()
  expect(dialog()).toBeNull()
  sessionPause.value!.goOn({} as AuthTokens)
  await vi.waitFor(() => button('확인').click())
  expect(await kept).toBe(true)

  pauseSession('kim')
  const dropped = ask({ title: '삭제 확인' })
  sessionPause.value!.giveUp()
  expect(await dropped).toBe(false)
})

it('counts input in an open dialog as unsaved, whether or not closing asks', async () => {
  const props = await mountWith(BaseDialog, { open: true, title: '사유' })
  const input = dialog()!.appendChild(document.createElement('input'))
  expect(hasUnsavedInput()).toBe(false)
  await fill(input, '감기')
  expect(hasUnsavedInput()).toBe(true)
  props.open = false
  await nextTick()
  expect(hasUnsavedInput()).toBe(false)
})

it.each([
  ['dialog', BaseDialog, '[role=dialog]'],
  ['form', FormFrame, 'form'],
])('a %s returns the focus to a button that was disabled meanwhile', async (_kind, frame, place) => {
  const props = await mountWith(frame, { open: true, title: '사유', busy: false })
  const save = document.querySelector(place)!.appendChild(document.createElement('button'))
  save.focus()
  props.busy = true
  await nextTick()
  // Browsers remove the focus from a disabled button.
  save.blur()
  props.busy = false
  await vi.waitFor(() => expect(document.activeElement).toBe(save))
})

it('stays open while the confirmed work runs, and answers once', async () => {
  const answers: string[] = []
  const props = await mountWith(BaseConfirmDialog, {
    modelValue: true,
    busy: true,
    onConfirm: () => answers.push('confirm'),
    onCancel: () => answers.push('cancel'),
  })
  pressKey('Escape')
  button('확인').click()
  button('닫기').click()
  await flushPromises()
  expect([answers, Boolean(dialog())]).toEqual([[], true])

  props.busy = false
  await nextTick()
  button('확인').click()
  button('취소').click()
  expect(answers).toEqual(['confirm'])
})

it('shows a refused time before anything is confirmed, but lets another one be chosen', async () => {
  const told: string[] = []
  const tell = (name: string) => () => told.push(name)
  const field = { mode: 'time', modelValue: '10:00', label: '시작', 'onUpdate:modelValue': tell('chosen') }
  await mountApp(() =>
    h(
      BaseDialog,
      { open: true, title: '예약' },
      {
        default: () => [
          // The error of an earlier press, which the user has corrected.
          h('input', { 'aria-invalid': true, value: '한가람' }),
          h(BaseDatePicker, field as object),
        ],
        footer: () => h(DialogButtons, { label: '확정', onConfirm: tell('confirmed') }),
      },
    ),
  )
  await flushPromises()
  const minute = dialog()!.querySelector('[role=spinbutton][aria-label="분"]')!
  const leaveHalfFilled = async () => {
    minute.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true }))
    await flushPromises()
    minute.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  }
  await leaveHalfFilled()
  button('확정').focus()
  button('확정').click()
  await new Promise(requestAnimationFrame)
  expect(dialog()!.textContent).toContain('이전 값을 유지합니다.')
  expect([told, document.activeElement]).toEqual([[], button('확정')])
  button('확정').click()
  expect(told).toEqual(['confirmed'])

  await leaveHalfFilled()
  button('시작 선택').click()
  await flushPromises()
  button('선택').click()
  expect(told).toEqual(['confirmed', 'chosen'])
})

it('scrolls to every error, and to existing ones when the button is pressed', async () => {
  const shown: string[] = []
  vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(function (this: Element) {
    shown.push(this.textContent!.trim())
  })
  const error = ref('')
  const busy = ref(false)
  await mountApp(() =>
    h(
      BaseDialog,
      { open: true, title: '탑승자 수정' },
      {
        default: () => [
          h('p', { role: 'alert' }, '탑승 시간이 겹칩니다.'),
          error.value && h(ErrorAlert, { title: error.value }),
        ],
        footer: () => h(DialogButtons, { label: '수정', busy: busy.value }),
      },
    ),
  )
  await flushPromises()
  for (const text of ['그사이 변경되었습니다.', '저장하지 못했습니다.']) {
    error.value = text
    await flushPromises()
  }
  expect(shown).toEqual(['그사이 변경되었습니다.', '저장하지 못했습니다.'])
  button('수정').click()
  await vi.waitFor(() => expect(shown).toHaveLength(3))

  // The server's message stays in view, although a warning stands above it.
  button('수정').click()
  busy.value = true
  await new Promise(requestAnimationFrame)
  error.value = '이미 등록된 탑승자입니다.'
  busy.value = false
  await flushPromises()
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  expect(shown.slice(3)).toEqual(['이미 등록된 탑승자입니다.'])
})

it.each([
  ['text', () => h('input', { 'aria-invalid': true }), '[aria-invalid=true]'],
  ['date', () => h(BaseDatePicker, { error: '날짜를 입력해 주세요.' }), '[role=spinbutton]'],
])(
  'moves the focus to the first invalid field (%s) after a key press, not while typing',
  async (_, field, first) => {
    await mountApp(() =>
      h(
        BaseDialog,
        { open: true, title: '사물함 등록' },
        {
          default: () => [h('input'), field(), h('input', { 'aria-invalid': true })],
          footer: () => h(DialogButtons, { label: '등록' }),
        },
      ),
    )
    await flushPromises()
    const typed = dialog()!.querySelector('input')!
    typed.focus()
    button('등록').click()
    await new Promise(requestAnimationFrame)
    expect(document.activeElement).toBe(typed)
    button('등록').focus()
    button('등록').click()
    await vi.waitFor(() => expect(document.activeElement).toBe(dialog()!.querySelector(first)))
  },
)

it('stays open after the second click of the double click that opened it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const props = await mountWith(BaseDialog, {
    title: '사진',
    open: true,
    'onUpdate:open': (isOpen: boolean) => (props.open = isOpen),
  })
  const clickBeside = async (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds)
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }))
    await flushPromises()
    return props.open
  }
  expect(await clickBeside(150)).toBe(true)
  expect(await clickBeside(500)).toBe(false)
})

it('closes an explanation with Back even if no dialog is open', async () => {
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList)
  await mountWith(InfoPopover, { buttonLabel: '안내' })
  document.querySelector<HTMLElement>('[aria-label="안내"]')!.click()
  await vi.waitFor(() => expect(dialog()).not.toBeNull())
  expect(closeTopOverlay()).toBe(true)
  await vi.waitFor(() => expect(dialog()).toBeNull())
})

it('ignores an Enter that ends a composition or is held down', async () => {
  await mountWith(BaseConfirmDialog, { modelValue: true })
  const isTaken = (options: KeyboardEventInit) =>
    !button('취소').dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...options }),
    )
  expect([{ isComposing: true }, { keyCode: 229 }, { repeat: true }, {}].map(isTaken)).toEqual([
    true,
    true,
    true,
    false,
  ])
})

it.each([
  [150, '100%'],
  [-5, '0%'],
  [33.6, '34%'],
  [Number.NaN, '0%'],
])('shows a progress of %s as %s', async (progress, shown) => {
  await mountWith(BaseLoadingOverlay, { modelValue: true, showProgress: true, progress })
  expect(dialog()?.textContent).toContain(shown)
  pressKey('Escape')
  await flushPromises()
  expect(dialog()).not.toBeNull()
})

it('replaces its placeholder by the loaded dialog, and creates it again at every opening', async () => {
  let created = 0
  const Loaded = defineComponent({
    props: { modelValue: Boolean, overlayHistory: Boolean, returnFocus: Object, code: String },
    setup: (props) => {
      const serial = ++created
      return () => h('output', props.modelValue ? `${props.code} ${serial} ${props.overlayHistory}` : '')
    },
  })
  const loader = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ default: Loaded })
  const props = await mountWith(AsyncModal, {
    modelValue: true,
    loader,
    title: '회원 통계',
    chunkName: 'MemberStatModal',
    code: 'A1',
  })
  expect(dialog()?.textContent).toContain('화면을 불러오지 못했습니다.')
  button('다시 시도').click()
  await flushPromises()
  expect(document.querySelector('output')?.textContent).toBe('A1 1 false')
  props.modelValue = false
  await nextTick()
  props.modelValue = true
  await flushPromises()
  expect(document.querySelector('output')?.textContent).toBe('A1 2 false')
  expect(loader).toHaveBeenCalledTimes(2)
})

it('shows the region that was requested last, whichever loads last', async () => {
  const arrivals: (() => void)[] = []
  const region = (text: string) => () =>
    new Promise<object>((resolve) => arrivals.push(() => resolve({ render: () => h('output', text) })))
  const loader = ref(region('수납'))
  const { wrapper } = await mountApp(
    defineComponent({
      render: () => h(AsyncContent, { loader: loader.value, chunkName: 'Tab' }, { tabs: () => h('nav') }),
    }),
  )
  expect(wrapper.find('nav').exists()).toBe(true)
  loader.value = region('상담')
  await nextTick()
  arrivals.reverse().forEach((arrive) => arrive())
  await flushPromises()
  expect(wrapper.find('output').text()).toBe('상담')
})
