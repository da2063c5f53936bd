/*
 * Stands in for Google's consent page and folder picker, so a centre can link Drive without
 * contacting Google. The client asks for a consent address, the consent page calls itself again
 * with the chosen result, and success sets the link flag in the centre's settings before the
 * browser returns to the client. The picker script then offers the fixed folders, and the chosen
 * one is saved in the same settings.
 */
import { outsidePage } from '../core/outsidePage'
import type { Subsystem } from '../core/server'
import { settingsOf } from '../tables/centerSettings'

/** Folders that Google's dialog shows. */
const FOLDERS = { 'folder-1': '한빛 태권도 자료', 'folder-2': '2026 학기 자료', 'folder-3': '보관' }

/** Replaces Google's script. Contains only the functions that the client uses. */
const PICKER = `
window.gapi = { load: (_module, { callback }) => callback() }
class PickerBuilder {
  addView() { return this }
  setDeveloperKey() { return this }
  setOAuthToken() { return this }
  setOrigin() { return this }
  setAppId() { return this }
  setCallback(answer) { this.answer = answer; return this }
  build() {
    return { setVisible: () => {
      const dialog = document.createElement('dialog')
      const close = (action, docs) => { dialog.remove(); this.answer({ action, docs }) }
      const folders = ${JSON.stringify(Object.entries(FOLDERS).map(([id, name]) => ({ id, name })))}
      const choices = folders.map((folder) => [folder.name, () => close('picked', [folder])])
      for (const [label, choose] of [...choices, ['Google 창 닫기', () => close('cancel')]]) {
        const button = Object.assign(document.createElement('button'), { textContent: label, onclick: choose })
        button.style = 'display: block; padding: 0.75rem 1rem'
        dialog.append(button)
      }
      dialog.style = 'margin: auto; padding: 1rem; background: white; color: black'
      document.body.append(dialog)
      dialog.showModal()
    } }
  }
}
class DocsView { setIncludeFolders() { return this } setSelectFolderEnabled() { return this } }
window.google = { picker: { PickerBuilder, DocsView, ViewId: { FOLDERS: 'folders' }, Action: { PICKED: 'picked' } } }
`

export default ((on) => {
  on('POST /center/drive/auth-url/', ({ http, center }) => {
    // Built on the address of the current request, so the page opens on whatever host and port
    // this server uses.
    const url = new URL('/api/google/consent/', http.req.url)
    url.searchParams.set('center', center)
    // Remembers where to send the browser afterwards. Without an Origin header, that is this
    // server itself.
    url.searchParams.set('client', http.req.header('Origin') ?? url.origin)
    return { auth_url: url.href }
  })
  on(
    'GET /google/consent/',
    ({ http, world, query }) => {
      // The browser arrives here by following a link, so the centre comes from the query and not
      // from the call.
      const center = query.get('center')!
      const result = query.get('result')
      if (!result) {
        // Keeps the existing query and adds the result. An address that begins with `?` stays on
        // the same path, so each button leads back to this handler, now with a result.
        const answer = (value: string) => `?${new URLSearchParams([...query, ['result', value]])}`
        return outsidePage('Google 계정 연결', '오르베나가 Google Drive를 사용하려고 합니다.', {
          허용: answer('success'),
          취소: answer('cancelled'),
          '오류로 돌아가기': answer('error'),
        })
      }
      // Other results leave the settings as they are, so cancelling doesn't unlink a centre that
      // is already linked.
      if (result === 'success') settingsOf(world, center).is_drive_linked = true
      // The result is passed on in each case, including cancellation and error. The path starts
      // with a slash, so it replaces any path in the client's address.
      const back = `/center/${encodeURIComponent(center)}/center/setting?drive_oauth=${result}`
      return http.redirect(new URL(back, query.get('client')!).href)
    },
    { open: true },
  )
  on('GET /center/drive/status/', ({ world, center }) => ({
    connected: settingsOf(world, center).is_drive_linked,
  }))
  on('POST /center/drive/disconnect/', ({ world, center }) => {
    // The folder is cleared along with the link, so linking again starts without a folder.
    const nothing = { is_drive_linked: false, gdrive_folder_id: '', gdrive_folder_name: '' }
    Object.assign(settingsOf(world, center), nothing)
  })
  on('GET /center/drive/picker-config/', () => ({ api_key: 'local-key', app_id: '1' }))
  on('GET /center/drive/picker-token/', () => ({ access_token: 'local-token' }))
  on(
    'GET /google/picker.js',
    () => new Response(PICKER, { headers: { 'Content-Type': 'text/javascript' } }),
    {
      open: true,
    },
  )
  on('POST /center/drive/set-folder/', ({ world, center, body }) => {
    const { folder_id, move_existing } = body as { folder_id: keyof typeof FOLDERS; move_existing: boolean }
    // The name is looked up from the id rather than taken from the request. An unknown id is saved
    // with an empty name.
    const folder = { gdrive_folder_id: folder_id, gdrive_folder_name: FOLDERS[folder_id] ?? '' }
    Object.assign(settingsOf(world, center), folder)
    // No files are moved; both values repeat what the client asked for.
    return { ...folder, move_result: { attempted: move_existing, moved: move_existing } }
  })
}) satisfies Subsystem
