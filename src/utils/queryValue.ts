import type { LocationQuery } from 'vue-router'

/** Returns the first query parameter among these names that isn't empty, or ''. Of several values the first counts. */
export const queryValue = (query: LocationQuery, ...names: string[]) =>
  names.map((name) => [query[name]].flat()[0]).find(Boolean) ?? ''
