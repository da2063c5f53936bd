import { expect, it, vi } from 'vitest'
import { defineComponent } from 'vue'
import { settled } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { useWholeList } from './useWholeList'

it('loads the list again for somebody who comes back after a while, if it is open', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let names = ['김하나']
  const isOpen = vi.fn(() => true)
  let list!: ReturnType<typeof useWholeList>
  await mountApp(
    defineComponent(() => {
      const read = async () => names.map((name) => ({ name }))
      list = useWholeList({ key: 'A1', read, open: isOpen, failure: '' })
      return () => null
    }),
  )
  await settled()
  const comeBack = async (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    window.dispatchEvent(new Event('focus'))
    await settled()
    return list.rows.value.map(({ name }) => name)
  }
  names = ['김하나', '이둘']
  expect(await comeBack(5)).toEqual(['김하나'])
  isOpen.mockReturnValue(false)
  expect(await comeBack(60)).toEqual(['김하나'])
  isOpen.mockReturnValue(true)
  expect(await comeBack(60)).toEqual(['김하나', '이둘'])
})
