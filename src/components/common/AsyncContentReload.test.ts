import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import AsyncContent from '@/components/common/AsyncContent.vue'
import { settled } from '../../../tests/localServer'

it.each([
  ['the server answers', () => Promise.resolve(new Response()), 1],
  ['the connection is still gone', () => Promise.reject(new TypeError('Failed to fetch')), 0],
])('reloads the page for a region whose files fail to load again, if %s', async (_case, answer, times) => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  vi.spyOn(window, 'fetch').mockImplementation(answer)
  const loader = () => Promise.reject(new TypeError('error loading dynamically imported module'))
  await mountApp(AsyncContent, { loader, chunkName: 'Region' })
  await says('화면을 불러오지 못했습니다.')
  expect(reload).not.toHaveBeenCalled()
  await press('다시 시도')
  await settled()
  expect(reload).toHaveBeenCalledTimes(times)
})
