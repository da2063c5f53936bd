import type { ExtensionImageKind } from './extensionImage'
import type { UploadCall } from './usePictureUploads'

/**
 * Prepares a picture for upload. The code for it is loaded only here, because pages that only show pictures
 * don't need it.
 */
export async function preparePicture(file: File, kind: ExtensionImageKind, { signal, onPhase }: UploadCall) {
  onPhase('preparing')
  const { prepareExtensionImage, throwIfImageAborted } = await import('./extensionImage')
  const prepared = await prepareExtensionImage(file, kind, signal)
  throwIfImageAborted(signal)
  onPhase('uploading')
  return prepared
}
