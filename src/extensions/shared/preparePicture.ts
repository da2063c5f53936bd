import type { ExtensionImageKind } from './extensionImage'
import type { UploadCall } from './usePictureUploads'

/** A picture as it may go up. What prepares it is fetched only now: whoever just reads pictures never needs it. */
export async function preparePicture(file: File, kind: ExtensionImageKind, { signal, onPhase }: UploadCall) {
  onPhase('preparing')
  const { prepareExtensionImage, throwIfImageAborted } = await import('./extensionImage')
  const prepared = await prepareExtensionImage(file, kind, signal)
  throwIfImageAborted(signal)
  onPhase('uploading')
  return prepared
}
