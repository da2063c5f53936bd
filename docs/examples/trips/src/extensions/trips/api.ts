import type { PagedListPage } from '@/core/tableTypes'
import { createExtensionClient } from '../shared/extensionClient'
import type { Trip, TripValues } from './records'

const { get, write } = createExtensionClient('/trips/')

export const tripsApi = {
  trips: (center: string, params: object, signal?: AbortSignal) =>
    get<PagedListPage<Trip>>(center, 'trips/', params, { signal }),
  trip: (center: string, id: string, signal?: AbortSignal) =>
    get<Trip>(center, `trips/${id}/`, {}, { signal }),
  save: (center: string, { id, ...values }: TripValues) =>
    id ? write<Trip>(center, `trips/${id}/`, values, 'patch') : write<Trip>(center, 'trips/', values),
  remove: (center: string, id: number) => write(center, `trips/${id}/delete/`),
}
