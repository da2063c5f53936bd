import { resolveMemberTitle } from '@/core/center/memberTitle'
import { applyMemberTitle } from '@/utils/memberTerminology'
import type { RouteText } from './meta'

/** A title or label in the word by which the route's centre calls its members. */
export const memberText =
  (text: string): RouteText =>
  (route) =>
    applyMemberTitle(text, resolveMemberTitle(route?.params.code as string | undefined))
