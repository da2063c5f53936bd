import type { BrowserWindow, MessageBoxSyncOptions } from 'electron'

/** A page with unsaved input refuses to go, and the runtime obeys without a word: the shell asks, as the page itself does elsewhere. */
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
