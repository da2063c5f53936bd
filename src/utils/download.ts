const ADDRESS_LIFETIME = 60_000

/** Hands a file to the browser's download. The object address stays long enough for a slow start of the download. */
export function saveBlob(file: Blob, filename: string) {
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
