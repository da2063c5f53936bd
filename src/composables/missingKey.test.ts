import { expect, it, vi } from 'vitest'
import { defineComponent } from 'vue'
import { mountApp } from '../../tests/mountApp'
import { useLoad } from './useLoad'

const pageWith = (name: string) =>
  defineComponent({
    props: { [name]: { type: String, required: true } },
    setup(props: Record<string, unknown>) {
      const { data } = useLoad({
        key: () => props[name] as string,
        read: async (id) => `일정 ${id}`,
        failure: '',
      })
      return () => data.value
    },
  })

it.each([
  ['id', '일정 7', 0],
  ['eventId', '', 1],
])(
  'a page with the prop "%s" shows "%s" and reports a key that its route doesn’t set',
  async (name, shown, told) => {
    const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const failed = vi.spyOn(console, 'error').mockImplementation(() => {})
    await mountApp(pageWith(name), {}, '/center/A1/schedule/7/edit')
    await vi.waitFor(() => expect(document.body.textContent).toContain(shown))
    expect(failed.mock.calls.filter(([text]) => String(text).includes(`"${name}"`))).toHaveLength(told)
    warned.mockRestore()
  },
)
