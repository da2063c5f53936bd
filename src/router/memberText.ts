import type { RouteText } from './meta'

/** A title or label in the word by which the route's centre calls its members. */
export const memberText =
  (text: string): RouteText =>
  () =>
    text
