/*
 * Fills a page with typed, chosen and unwanted content, takes a snapshot, and checks the copy
 * while both are in one document.
 */
import { expect, it } from 'vitest'
import { takeSnapshot } from './pageSnapshot'

it('copies what the page shows, without its handlers, roles and ids', () => {
  const page = document.createElement('div')
  document.body.append(page)
  page.innerHTML = `
    <section id="dialog" role="dialog" aria-modal="true" onclick="go()">
      <input type="radio" name="kind" value="a"><input type="radio" name="kind" value="b">
      <textarea></textarea><select><option>하나</option><option>둘</option></select>
      <video></video><div class="app-page-visual"></div>
    </section>`
  const radio = page.querySelectorAll('input')[1]!
  // These three are set as properties, so the markup doesn't carry them as attributes.
  radio.checked = true
  page.querySelector('textarea')!.value = '메모'
  page.querySelector('select')!.selectedIndex = 1

  const { copy } = takeSnapshot(page)
  // The page stays attached meanwhile, so a shared radio group would show up below as an unchecked
  // `radio`.
  document.body.append(copy)
  const section = copy.querySelector('section')!
  // Every attribute the section had counts as removable: `id`, `role`, `aria-modal` and `onclick`.
  expect([...section.attributes]).toEqual([])
  expect(copy.querySelectorAll('video, .app-page-visual')).toHaveLength(0)
  expect([...copy.querySelectorAll('input')].map(({ checked }) => checked)).toEqual([false, true])
  expect(copy.querySelector('textarea')!.value).toBe('메모')
  expect(copy.querySelector('select')!.selectedIndex).toBe(1)
  expect(radio.checked).toBe(true)
  page.remove()
  copy.remove()
})
