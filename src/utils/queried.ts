import type { LocationQuery } from 'vue-router'

/** What an address says under the first of these names that says anything; of several values the first. */
export const queried = (query: LocationQuery, ...names: string[]) =>
  names.map((name) => [query[name]].flat()[0]).find(Boolean) ?? ''
