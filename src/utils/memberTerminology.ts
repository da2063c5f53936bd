import { readStored, writeStored } from './storedText'

/** Texts say 회원; every centre has its own word for its members, and the particle behind it follows the word. */
export const DEFAULT_MEMBER_TITLE = '회원'

const CACHE = 'member_title_'
const WORDS = /(회원|관원|수강생)(?:(과|와)(?=의)|(으로|은|는|이|가|을|를|과|와|로)(?=$|[\s.,!?…·:;/]))?/g
/** Form after a final consonant, form without one. */
const PARTICLES = [
  ['은', '는'],
  ['이', '가'],
  ['을', '를'],
  ['과', '와'],
  ['으로', '로'],
] as const

let provider: () => string = () => DEFAULT_MEMBER_TITLE
/** Gives the title of the centre that is current at the moment of each call. */
export function setMemberTitleProvider(current: () => string) {
  provider = current
}

export const normalizeMemberTitle = (title: unknown) => (typeof title === 'string' ? title.trim() : '')

export function applyMemberTitle(text: unknown, title: unknown = DEFAULT_MEMBER_TITLE): string {
  const word = normalizeMemberTitle(title) || DEFAULT_MEMBER_TITLE
  return String(text ?? '').replace(
    WORDS,
    (_match, _word, joining?: string, particle?: string) => word + agreeing(joining ?? particle, word),
  )
}

export const applyCurrentMemberTitle = (text: unknown) => applyMemberTitle(text, provider())

function agreeing(particle: string | undefined, word: string) {
  const forms = PARTICLES.find((pair) => pair.includes(particle as never))
  if (!forms) return ''
  const code = word.charCodeAt(word.length - 1)
  const final = code >= 0xac00 && code <= 0xd7a3 ? (code - 0xac00) % 28 : 0
  const afterRieul = final === 8 && forms[1] === '로'
  return final && !afterRieul ? forms[0] : forms[1]
}

/** The title last seen for a centre, so that its first screen already speaks its language; empty when unknown. */
export function loadMemberTitle(center: string | null | undefined): string {
  if (!center) return ''
  return read(() => sessionStorage, center) || read(() => localStorage, center)
}

export function saveMemberTitle(center: string | null | undefined, title: unknown) {
  const text = normalizeMemberTitle(title)
  if (!center || !text) return
  for (const storage of [() => sessionStorage, () => localStorage]) writeStored(CACHE + center, text, storage)
}

const read = (storage: () => Storage, center: string) =>
  normalizeMemberTitle(readStored(CACHE + center, storage))
