/*
 * Works out which campaign brought a visitor, from the query of the address or else from the
 * referring site. Each value of the query has to match a list exactly, so free text from a link
 * doesn't get into the result. The result can be turned back into query parameters.
 */
import { urlOf } from '@/utils/links'

/** Advertisement or site that a visitor came from. Values that aren't on a list of allowed ones are dropped. */
export interface Campaign {
  source?: string
  medium?: string
  id?: string
}

const SOURCES = [
  'naver',
  'google',
  'instagram',
  'facebook',
  'youtube',
  'kakao',
  'blog',
  'community',
  'newsletter',
  'partner',
  'referral',
]
const MEDIUMS = ['organic', 'cpc', 'social', 'email', 'referral', 'display', 'qr']
/**
 * Keys are complete host names. A subdomain that isn't listed matches nothing.
 */
const REFERRERS: Record<string, Campaign> = {
  'search.naver.com': { source: 'naver', medium: 'organic' },
  'm.search.naver.com': { source: 'naver', medium: 'organic' },
  'www.google.com': { source: 'google', medium: 'organic' },
  'www.google.co.kr': { source: 'google', medium: 'organic' },
  'blog.naver.com': { source: 'blog', medium: 'referral' },
  'm.blog.naver.com': { source: 'blog', medium: 'referral' },
  'www.instagram.com': { source: 'instagram', medium: 'social' },
  'l.instagram.com': { source: 'instagram', medium: 'social' },
  'www.youtube.com': { source: 'youtube', medium: 'social' },
  'm.youtube.com': { source: 'youtube', medium: 'social' },
  'www.facebook.com': { source: 'facebook', medium: 'social' },
  'l.facebook.com': { source: 'facebook', medium: 'social' },
}

/**
 * Accepts 1 to 40 characters, beginning with a lowercase letter: 'spring-2026' passes,
 * '2026-spring' and 'Spring' don't.
 */
export const isCampaignId = (id: unknown): id is string =>
  typeof id === 'string' && /^[a-z][a-z\d_-]{0,39}$/.test(id)

export function readAnalyticsCampaign(
  query: string | URLSearchParams,
  allowedIds: readonly string[],
  referrer = '',
): Campaign | undefined {
  const values = new URLSearchParams(query)
  // The comparison is case-sensitive, so 'Naver' is dropped.
  const accepted = (value: string | null, known: readonly string[]) =>
    value && known.includes(value) ? value : undefined
  // `utm_campaign` counts only if `utm_id` is absent. A `utm_id` that isn't allowed still takes
  // precedence, and the id is then undefined.
  const campaign = {
    source: accepted(values.get('utm_source'), SOURCES),
    medium: accepted(values.get('utm_medium'), MEDIUMS),
    id: accepted(values.get('utm_id') ?? values.get('utm_campaign'), allowedIds),
  }
  // One accepted value is enough to ignore the referrer; the two sources are never mixed.
  if (Object.values(campaign).some(Boolean)) return campaign
  return REFERRERS[urlOf(referrer)?.hostname ?? '']
}

/** Returns a campaign as query parameters. */
export const campaignQuery = ({ source, medium, id }: Campaign): Record<string, string> =>
  Object.fromEntries(
    Object.entries({ utm_source: source, utm_medium: medium, utm_id: id }).filter(
      (entry): entry is [string, string] => !!entry[1],
    ),
  )
