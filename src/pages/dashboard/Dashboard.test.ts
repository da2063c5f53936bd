import { it } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { says } from '../../../tests/page'
import Dashboard from './Dashboard.vue'

const server = useLocalServer()

it('shows the first screen of the role', async () => {
  const user = await server.signIn('teacher')
  await mountApp(Dashboard, {}, '/center/A1/dashboard')
  await says('내 업무')
  user.setCenterAndRole('A1', 'admin')
  await says('재등록 확인 필요')
})
