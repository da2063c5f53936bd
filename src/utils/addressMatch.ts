interface AddressTexts {
  road: string
  jibun: string
}

const COMPARED = 5
const EXACT = 100
const WORD = 10
const SHAPE = 30

/**
 * Returns whether an address search seems to mean road names or lot numbers, judged by the keyword's form
 * and by the addresses found.
 */
export function preferredAddressForm(keyword: string, found: AddressTexts[]): keyof AddressTexts {
  const scoreOf = (form: keyof AddressTexts) =>
    found.slice(0, COMPARED).reduce((sum, texts) => sum + matchScore(keyword, texts[form]), 0)
  const road = scoreOf('road') + (/(?:대로|로|길)\s*\d/.test(keyword) ? SHAPE : 0)
  const jibun = scoreOf('jibun') + (/[읍면동리가]\s*\d/.test(keyword) ? SHAPE : 0)
  return jibun > road ? 'jibun' : 'road'
}

function matchScore(keyword: string, address: string) {
  const [wanted, text] = [normalize(keyword), normalize(address)]
  if (!wanted || !text) return 0
  const words = keyword
    .split(/\s+/)
    .map(normalize)
    .filter((word) => word && text.includes(word))
  return (text.includes(wanted) ? EXACT : 0) + WORD * words.length
}

function normalize(text: string) {
  return text.toLowerCase().replace(/[\s(),.-]/g, '')
}
