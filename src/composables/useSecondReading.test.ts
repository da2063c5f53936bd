import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import { mountApp } from '../../tests/mountApp'
import { useSecondReading } from './useSecondReading'

interface Payment {
  amount: number
}

async function createForm() {
  const form = reactive({ member: '', amount: 0, memo: '' })
  const busy = ref(false)
  const answers: Record<string, { resolve: (last: Payment[]) => void; reject: (cause: Error) => void }> = {}
  let last!: ReturnType<typeof useSecondReading<Payment[], string, typeof form>>
  await mountApp({
    setup() {
      last = useSecondReading({
        key: () => form.member,
        read: (key) => new Promise<Payment[]>((resolve, reject) => (answers[key] = { resolve, reject })),
        failure: '지난 납부를 불러오지 못했습니다.',
        form,
        brings: ([payment]) => ({ amount: payment?.amount ?? 0 }),
        busy,
      })
      return () => null
    },
  })
  const choose = async (member: string) => {
    form.member = member
    await nextTick()
  }
  return { form, busy, answers, last, choose }
}

it('tells what is unknown from what is there and from none, and a save waits for it', async () => {
  const { last, choose, answers } = await createForm()
  expect(last.state.value).toBe('none')
  await choose('가')
  expect(last.state.value).toBe('unknown')
  const saving = last.whenKnown()
  answers.가!.resolve([{ amount: 5 }])
  expect(await saving).toEqual([{ amount: 5 }])
  expect(last.state.value).toBe('known')
  await choose('나')
  answers.나!.resolve([])
  await vi.waitFor(() => expect(last.state.value).toBe('none'))
})

it('says when it fails, holds the save, and tries again by itself', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { last, choose, answers } = await createForm()
  await choose('가')
  answers.가!.reject(new Error('Network Error'))
  await expect(last.whenKnown()).rejects.toThrow('지난 납부를 불러오지 못했습니다.')
  expect(last.state.value).toBe('unknown')
  vi.advanceTimersByTime(3_000)
  answers.가!.resolve([{ amount: 5 }])
  await vi.waitFor(() => expect([last.state.value, last.error.value]).toEqual(['known', '']))
  vi.useRealTimers()
})

it('takes what a choice brought away with that choice, and touches neither typed fields nor a form that is saved', async () => {
  const { form, busy, choose, answers } = await createForm()
  await choose('가')
  answers.가!.resolve([{ amount: 5 }])
  await vi.waitFor(() => expect(form.amount).toBe(5))
  await choose('나')
  expect(form.amount).toBe(0)

  busy.value = true
  answers.나!.resolve([{ amount: 7 }])
  await flushPromises()
  expect(form.amount).toBe(0)
  busy.value = false
  expect(form.amount).toBe(7)

  form.amount = 9
  await choose('다')
  answers.다!.resolve([{ amount: 3 }])
  await flushPromises()
  expect(form.amount).toBe(9)
})
