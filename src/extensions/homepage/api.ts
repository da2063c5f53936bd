import { request } from '@/api/request'
import { isCancelled, logFailure, statusOf, UNCERTAIN_SAVE } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { contentType } from '@/utils/errorMessage'
import { createRequestId } from '@/utils/requestIdentity'
import { FILE_TIMEOUT } from '../shared/extensionClient'
import type { PreparedImage } from '../shared/extensionImage'
import type { UploadCall } from '../shared/usePictureUploads'
import { prepareHomepagePhoto, throwIfStopped } from './photo'
import type {
  HomepageAsset,
  HomepageDraft,
  HomepageId,
  HomepageImportOption,
  HomepageItem,
  HomepageKind,
  HomepageMetrics,
  HomepagePeriod,
  HomepageSite,
  HomepageStatus,
} from './records'

export type ImportKind = Extract<HomepageKind, 'programs' | 'staff'>
export type HomepageAction = 'address' | 'publish' | 'restore' | 'unpublish' | 'reset' | 'reorder'
type UploadedAsset = HomepageAsset & { photo_limit?: number }

/**
 * Photos that are ready for upload. Sending a file again uses the same `requestId`, so that the server doesn't store it twice.
 */
const prepared = new WeakMap<File, PreparedImage & { requestId: string }>()

export const homepageApi = {
  status: (center: string) => request.get<HomepageStatus>(center, '/homepage/status/'),
  /** Checks whether a name is available for the homepage's address. Returns it as it will be stored. */
  checkAddress: (center: string, value: string) =>
    request.get<{ subdomain: string }>(center, '/homepage/address-check/', { params: { value } }),

  site: (center: string) => request.get<HomepageSite>(center, '/homepage/site/'),
  create: (center: string, subdomain: string) =>
    request.post<HomepageSite>(center, '/homepage/site/', { subdomain }),
  save: (center: string, body: HomepageDraft & { revision?: number }) =>
    request.patch<HomepageSite>(center, '/homepage/site/', body),
  action: (center: string, name: HomepageAction, body: object = {}) =>
    request.post<HomepageSite>(center, `/homepage/site/${name}/`, body),
  preview: (center: string) => request.post<{ url: string }>(center, '/homepage/site/preview/', {}),

  saveItem: (center: string, kind: HomepageKind, item: HomepageItem) =>
    item.id === undefined
      ? request.post<HomepageSite>(center, `/homepage/items/${kind}/`, item)
      : request.patch<HomepageSite>(center, `/homepage/items/${kind}/${item.id}/`, item),
  deleteItem: (center: string, kind: HomepageKind, id: HomepageId) =>
    request.delete<HomepageSite>(center, `/homepage/items/${kind}/${id}/`),
  importOptions: (center: string, kind: ImportKind) =>
    request.get<HomepageImportOption[]>(center, `/homepage/import/${kind}/`),
  importItem: (center: string, kind: ImportKind, source_id: HomepageId) =>
    request.post<HomepageSite>(center, `/homepage/import/${kind}/`, { source_id }),

  upload,
  deleteAsset: (center: string, id: HomepageId) => request.delete(center, `/homepage/assets/${id}/`),

  createDomain: (center: string, hostname: string) => request.post(center, '/homepage/domain/', { hostname }),
  checkDomain: (center: string) => request.patch(center, '/homepage/domain/', {}),
  deleteDomain: (center: string) => request.delete(center, '/homepage/domain/'),
  metrics: (center: string, period: HomepagePeriod) =>
    request.get<HomepageMetrics>(center, '/homepage/metrics/', { params: { period } }),
}

async function upload(center: string, file: File, alt = '', { signal, onPhase }: Partial<UploadCall> = {}) {
  throwIfStopped(signal)
  onPhase?.('preparing')
  let photo = prepared.get(file)
  if (!photo) {
    const ready = await prepareHomepagePhoto(file, { signal }).catch(tellPreparationError)
    photo = { ...ready, requestId: createRequestId() }
    prepared.set(file, photo)
  }
  throwIfStopped(signal)
  onPhase?.('uploading')
  const form = new FormData()
  form.append('file', photo.file, photo.file.name)
  form.append('alt', alt)
  form.append('request_id', photo.requestId)
  return request.post<UploadedAsset>(center, '/homepage/assets/', form, { signal, timeout: FILE_TIMEOUT })
}

/** Throws an error with our own message in place of the browser's, which users wouldn't understand. */
function tellPreparationError(cause: unknown): never {
  if (cause instanceof ClientError || isCancelled(cause)) throw cause
  logFailure('홈페이지 사진', cause)
  throw new ClientError('사진을 준비하지 못했습니다. 다시 시도해 주세요.')
}

const FAILED = '처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'
const SERVER_FAILED = '서버 오류로 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'
const LONGEST_MESSAGE = 500
const MARKUP = /<!doctype|<\/?[a-z][^>]*>/i

/** A change got no response, and the homepage doesn't show whether it was made. */
export class UnclearOutcome extends Error {}

/** Returns the error message for a failed homepage request. */
export function describeHomepageError(cause: unknown) {
  if (cause instanceof UnclearOutcome) return UNCERTAIN_SAVE
  if (statusOf(cause) >= 500) return SERVER_FAILED
  const { headers, data } = (cause as { response?: { headers?: unknown; data?: unknown } })?.response ?? {}
  if (/text\/html/i.test(contentType(headers))) return FAILED
  const text = textOf((data as { detail?: unknown } | undefined)?.detail ?? data).trim()
  return text && text.length <= LONGEST_MESSAGE && !MARKUP.test(text) ? text : FAILED
}

function textOf(value: unknown): string {
  if (typeof value === 'string') return value
  return typeof value === 'object' && value ? Object.values(value).map(textOf).join(' ') : ''
}

/** Throws the error again with a message for users. Errors that have one and cancelled requests are thrown unchanged. */
export function throwHomepageError(cause: unknown): never {
  if ((cause instanceof ClientError && cause.message) || isCancelled(cause)) throw cause
  logFailure('홈페이지', cause)
  throw new ClientError(describeHomepageError(cause))
}
