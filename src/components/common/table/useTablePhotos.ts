import { reactive } from 'vue'
import { parsePresignedUrl } from '@/core/imageRecovery'
import { rowPhotoUrl } from '@/utils/driveThumbnail'

const RETRY = 'orvena_photo_retry'
const isWebAddress = (address: string) => /^https?:/i.test(address)

/** Returns the addresses of a list's photos. A photo that fails to load is requested once more, then replaced by an icon. */
export function useTablePhotos() {
  const retries = reactive(new Map<string, number>())
  const failed = reactive(new Set<string>())
  const keyOf = (photo: unknown) => String(photo).trim()

  return {
    source,
    hasFailed: (photo: unknown) => failed.has(keyOf(photo)),
    onLoad: (photo: unknown) => failed.delete(keyOf(photo)),
    onError,
  }

  function source(photo: unknown): string {
    if (!photo) return ''
    const address = rowPhotoUrl(String(photo))
    const retry = retries.get(keyOf(photo))
    if (!retry || !isWebAddress(address)) return address
    return `${address}${address.includes('?') ? '&' : '?'}${RETRY}=${retry}`
  }

  function onError(photo: unknown, event: Event) {
    const address = source(photo)
    if (!address) return
    const key = keyOf(photo)
    const retry = retries.get(key)
    if (parsePresignedUrl(address) || !isWebAddress(address)) failed.add(key)
    else if (!retry) retries.set(key, Date.now())
    else if ((event.target as HTMLImageElement).src.includes(`${RETRY}=${retry}`)) failed.add(key)
  }
}
