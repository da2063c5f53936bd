import { expect, it, vi } from 'vitest'
import { importOnPress } from './openAnew'

it('reloads the page once a file that a click needs has failed twice', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response())
  const press = () => importOnPress(() => Promise.reject(new TypeError('Importing a module script failed.')))
  await expect(press()).rejects.toThrow('Importing')
  expect(reload).not.toHaveBeenCalled()
  await expect(press()).rejects.toThrow('Importing')
  expect(reload).toHaveBeenCalledOnce()
})
