import { PARTICLE, withParticle, type Particle } from './particles'
import { windowStorage } from './storedText'

/** The word for members in all texts. Each centre can replace it by its own word; the particle behind it is adapted. */
export const DEFAULT_MEMBER_TITLE = '회원'

const CACHE = 'member_title_'
const WORDS = new RegExp(`(회원|관원|수강생)(?:(과|와)(?=의)|${PARTICLE})?`, 'g')
let provider: () => string = () => DEFAULT_MEMBER_TITLE
/** Sets the function that returns the current centre's word for members. */
export function setMemberTitleProvider(current: () => string) {
  provider = current
}

export const normalizeMemberTitle = (title: unknown) => (typeof title === 'string' ? title.trim() : '')

export function applyMemberTitle(text: unknown, title: unknown = DEFAULT_MEMBER_TITLE): string {
  const word = normalizeMemberTitle(title) || DEFAULT_MEMBER_TITLE
  return String(text ?? '').replace(WORDS, (_match, _word, joining?: Particle, particle = joining) =>
    particle ? withParticle(word, particle) : word,
  )
}

export const currentMemberTitle = () => normalizeMemberTitle(provider()) || DEFAULT_MEMBER_TITLE
export const applyCurrentMemberTitle = (text: unknown) => applyMemberTitle(text, provider())

/**
 * Returns the last known word of a centre for its members, so that its first screen already uses it. Returns '' if it is unknown.
 */
export const loadMemberTitle = (center: string | null | undefined) =>
  center ? normalizeMemberTitle(windowStorage.getItem(CACHE + center)) : ''

export function saveMemberTitle(center: string | null | undefined, title: unknown) {
  const text = normalizeMemberTitle(title)
  if (center && text) windowStorage.setItem(CACHE + center, text)
}
