import type { BrowserWindow, MessageBoxSyncOptions } from 'electron'

/**
 * Asks before a page with unsaved input closes. Electron doesn't show the browser's question: it would just keep the page open.
 */
export function askBeforeInputIsLost(
  window: BrowserWindow,
  ask: (window: BrowserWindow, question: MessageBoxSyncOptions) => number,
) {
  window.webContents.on('will-prevent-unload', (event) => {
    const answer = ask(window, {
      message: '저장하지 않고 나갈까요?',
      detail: '저장하지 않은 내용이 사라집니다.',
      buttons: ['계속 작성', '나가기'],
      defaultId: 0,
      cancelId: 0,
      noLink: true,
    })
    if (answer === 1) event.preventDefault()
  })
}
