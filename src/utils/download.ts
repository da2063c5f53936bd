import { readDataUrl } from './dataUrl'

const ADDRESS_LIFETIME = 60_000

/** Replaces characters that are not allowed in file names on every system. */
// oxlint-disable-next-line no-control-regex
export const fileNamePart = (text: string) => text.replace(/[<>:"/\\|?*\0-\x1f]/g, '_')

/** Hands a file to the browser's download. The object address stays long enough for a slow start of the download. */
function saveBlob(file: Blob, filename: string) {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  link.href = address
  link.download = filename
  link.hidden = true
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFETIME)
}

/**
 * Saves a file as a download. The phone app has no downloads: there the file is saved in the app's documents,
 * and its name is returned. `check` runs just before saving and can still throw.
 */
export async function saveFile(file: Blob, filename: string, check = () => {}) {
  if (!window.Capacitor?.isNativePlatform()) {
    check()
    saveBlob(file, filename)
    return undefined
  }
  const data = (await readDataUrl(file)).split(',')[1] ?? ''
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  const directory = Directory.Documents
  const isTaken = (path: string) =>
    Filesystem.stat({ path, directory }).then(
      () => true,
      () => false,
    )
  let path = filename
  for (let copy = 1; await isTaken(path); copy++) path = filename.replace(/(\.[^.]*)?$/, ` (${copy})$1`)
  check()
  await Filesystem.writeFile({ path, data, directory })
  return path
}
