/*
 * Mounts the scoreboard with and without a desktop bridge on `window` and checks whether the
 * button for a separate audience window appears.
 */
import { afterEach, expect, it } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import ScoreboardApp from './ScoreboardApp.vue'

// Keeps the bridge of one case from reaching the next.
afterEach(() => void delete window.desktopBridge)

it.each([
  ['a browser', undefined, 1],
  ['the desktop application, which opens no second window', { isDesktopShell: true }, 0],
])('the audience’s window is offered in %s: %o', async (_where, desktopBridge, count) => {
  Object.assign(window, { desktopBridge })
  await mountApp(ScoreboardApp, {}, '/utilities/match-scoreboard')
  await press('점수판 열기')
  await press('화면 보기')
  await says('현재 화면을 전광판으로')
  expect(buttons(/별도 창 전광판/)).toHaveLength(count)
})
