/** Pairs of particles: the form after a final consonant, then the form after a vowel. */
const PARTICLES = [
  ['은', '는'],
  ['이', '가'],
  ['을', '를'],
  ['과', '와'],
  ['으로', '로'],
  ['이나', '나'],
] as const
export type Particle = (typeof PARTICLES)[number][number]
/** Part of a regular expression that matches a particle at the end of a word. */
export const PARTICLE = `(${PARTICLES.flat()
  .sort((one, other) => other.length - one.length)
  .join('|')})(?=$|[\\s.,!?…·:;/])`

/** Digits and letters whose Korean name ends in a consonant: 영, 일, 삼, 육, 칠, 팔, and 십, 백, 천, 만 after a last zero; 엘, 엠, 엔, 알. */
const ENDS_IN_CONSONANT = /[013678lmnr]$/i
const ENDS_IN_RIEUL = /[178lr]$/i
const RIEUL = 8

/**
 * Returns a word with the matching particle: `withParticle(name, '을')`. Punctuation at its end is ignored, and so is a number in
 * brackets behind a name.
 */
export const withParticle = (word: string | number, particle: Particle) =>
  `${word}${particleAfter(particle, String(word))}`

export function particleAfter(particle: Particle, word: string) {
  const [afterConsonant, afterVowel] = PARTICLES.find((forms) => forms.includes(particle as never))!
  const read = word.replace(/(.)\([\d.]+\)$/, '$1').replace(/[^\p{L}\p{N}]+$/u, '')
  const code = read.charCodeAt(read.length - 1)
  const isHangul = code >= 0xac00 && code <= 0xd7a3
  const final = isHangul ? (code - 0xac00) % 28 : ENDS_IN_RIEUL.test(read) ? RIEUL : 0
  const isClosed = isHangul ? final > 0 : ENDS_IN_CONSONANT.test(read)
  return isClosed && !(final === RIEUL && afterVowel === '로') ? afterConsonant : afterVowel
}
