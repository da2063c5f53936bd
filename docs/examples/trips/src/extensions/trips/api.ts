import type { PagedListPage } from '@/core/tableTypes'
import { createExtensionClient } from '../shared/extensionClient'
import type { Trip, TripValues } from './records'

const { get, write } = createExtensionClient('/trips/')

export const tripsApi = {
  trips: (center: string, params: object, signal?: AbortSignal) =>
    get<PagedListPage<Trip>>(center, 'trips/', params, { signal }),
  trip: (center: string, id: string, signal?: AbortSignal) =>
    get<Trip>(center, `trips/${id}/`, {}, { signal }),
  create: (center: string, values: TripValues) => write<Trip>(center, 'trips/', values),
  change: (center: string, id: number, values: TripValues & { revision: number }) =>
    write<Trip>(center, `trips/${id}/`, values, 'patch'),
  remove: (center: string, id: number) => write(center, `trips/${id}/delete/`),
}
