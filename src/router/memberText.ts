import { resolveMemberTitle } from '@/core/center/memberTitle'
import { applyMemberTitle } from '@/utils/memberTerminology'
import type { RouteText } from './meta'

/** Returns a title or label with the word that the route's centre uses for its members. */
export const memberText =
  (text: string): RouteText =>
  (route) =>
    applyMemberTitle(text, resolveMemberTitle(route?.params.code as string | undefined))
