import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { workAssistantActionCount, workAssistantOpen } from '@/core/overlay/workAssistant'
import { guardInput } from '@/core/session/unsavedInput'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { notices } from '../../tests/page'
import { useFreshForms } from './useFreshForms'

const server = useLocalServer()

it.each([
  ['begins anew with nothing typed', false, '1', 0],
  ['stays with its day once something is typed, and says so', true, '0', 1],
])('a form for a new record that is left open overnight %s', async (_what, isTyped, begun, told) => {
  await server.signIn()
  const page = defineComponent(() => {
    const beginning = useFreshForms()
    return () => h('main', beginning.value)
  })
  await mountApp(page, {}, '/center/A1/payment/create')
  const stop = guardInput({ isUnsaved: () => isTyped, release: () => {} })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await settled()
  stop()
  expect(document.querySelector('main')!.textContent).toBe(begun)
  expect(notices().filter((text) => text?.startsWith('그사이 날짜가 바뀌었습니다.'))).toHaveLength(told)
})

it.each([
  ['loads the screen anew', false, '1'],
  ['leaves a screen with unsaved input alone', true, '0'],
])('%s after a task of the work assistant', async (_what, isTyped, begun) => {
  await server.signIn()
  const page = defineComponent(() => {
    const beginning = useFreshForms()
    return () => h('main', beginning.value)
  })
  await mountApp(page, {}, '/center/A1/member')
  const stop = guardInput({ isUnsaved: () => isTyped, release: () => {} })
  workAssistantOpen.value = true
  await nextTick()
  workAssistantActionCount.value++
  await nextTick()
  workAssistantOpen.value = false
  await settled()
  stop()
  expect(document.querySelector('main')!.textContent).toBe(begun)
})
