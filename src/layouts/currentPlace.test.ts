import { expect, it } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { enterCenter } from '@/core/center/centerEntry'
import { useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { useCurrentPlace } from './currentPlace'

const server = useLocalServer()
const Head = defineComponent(() => {
  const { centerName } = useCurrentPlace()
  return () => h('p', centerName.value)
})

it('keeps the new name of a centre when the window that has renamed it opens another one', async () => {
  await server.signIn('owner', 'B2')
  enterCenter({ center_code: 'B2', center_name: '소리샘 음악학원', role: 'admin' })
  const { wrapper } = await mountApp(Head, {}, '/center/B2/member')
  for (const [center, name] of [
    ['B2', '새봄 음악학원'],
    ['A1', '한빛 태권도'],
  ]) {
    Object.assign(localStorage, { active_center: center, active_center_name: name })
    for (const key of ['active_center', 'active_center_name'])
      window.dispatchEvent(new StorageEvent('storage', { key }))
    await nextTick()
    expect(wrapper.text()).toBe('새봄 음악학원')
  }
})
