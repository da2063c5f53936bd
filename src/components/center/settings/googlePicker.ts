/*
 * Loads Google's picker script when it is needed and opens its folder dialog. `loadPicker` must
 * have resolved before `showFolderPicker` is called, which reads `page.google` without a check. A
 * script or picker module that can't be loaded rejects with a `ClientError` with the same text.
 */
import { ClientError } from '@/utils/clientError'
import { settings } from '@/core/settings'

export interface PickedFolder {
  /**
   * Empty if the answer contains no folder with an id, so the receiver has to check it.
   */
  id: string
  name: string
}
interface PickerAnswer {
  action?: string
  docs?: { id?: string; name?: string; title?: string }[]
}
/** The parts of Google's picker script that are used here. */
interface PickerBuilder {
  addView(view: unknown): PickerBuilder
  setDeveloperKey(key: string): PickerBuilder
  setOAuthToken(token: string): PickerBuilder
  setOrigin(origin: string): PickerBuilder
  setAppId(id: string): PickerBuilder
  setCallback(answered: (answer: PickerAnswer) => void): PickerBuilder
  build(): { setVisible(visible: boolean): void }
}
interface FolderView {
  setIncludeFolders(included: boolean): FolderView
  setSelectFolderEnabled(enabled: boolean): FolderView
}
interface GoogleScript {
  gapi?: { load(module: string, options: { callback: () => void; onerror: () => void }): void }
  google?: {
    picker: {
      PickerBuilder: new () => PickerBuilder
      DocsView: new (view: unknown) => FolderView
      ViewId: { FOLDERS: unknown }
      Action: { PICKED: string }
    }
  }
}
/**
 * Both globals are optional in the type because they exist only once the script has run.
 */
const page = window as GoogleScript
const UNAVAILABLE = 'Google API 스크립트를 불러오지 못했습니다.'

export async function loadPicker() {
  // With `gapi` present, no second script tag is added. The module is still requested each time,
  // because `google.picker` comes from it and not from the script alone.
  if (!page.gapi) await loadScript()
  await new Promise<void>((callback, refuse) =>
    page.gapi!.load('picker', { callback, onerror: () => refuse(new ClientError(UNAVAILABLE)) }),
  )
}

function loadScript() {
  const script = Object.assign(document.createElement('script'), {
    src: settings.googleApiScript,
    async: true,
  })
  return new Promise<void>((resolve, refuse) => {
    script.onload = () => resolve()
    script.onerror = () => {
      // `gapi` is still undefined after a failure, so the next call adds a fresh tag in place of
      // this one.
      script.remove()
      refuse(new ClientError(UNAVAILABLE))
    }
    document.head.append(script)
  })
}

/** Opens Google's folder dialog. `picked` is called only if a folder is chosen. */
export function showFolderPicker(
  access: { apiKey: string; appId: string; token: string },
  picked: (folder: PickedFolder) => void,
) {
  const { PickerBuilder, DocsView, ViewId, Action } = page.google!.picker
  // The first switch shows folders in the list, the second lets the user choose one instead of
  // just opening it.
  const folders = new DocsView(ViewId.FOLDERS).setIncludeFolders(true).setSelectFolderEnabled(true)
  const picker = new PickerBuilder()
    .addView(folders)
    .setDeveloperKey(access.apiKey)
    .setOAuthToken(access.token)
    .setOrigin(location.origin)
    .setCallback(({ action, docs }) => {
      // The callback also reports other events, such as cancelling, which end here.
      if (action !== Action.PICKED) return
      const [folder] = docs ?? []
      picked({ id: folder?.id ?? '', name: folder?.name || folder?.title || '' })
    })
  if (access.appId) picker.setAppId(access.appId)
  picker.build().setVisible(true)
}
