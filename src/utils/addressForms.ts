/** A Korean address has two forms: by road name and by lot number. */
export type AddressForm = 'road' | 'jibun'

interface AddressTexts {
  road: string
  jibun: string
}

const LOT = /[읍면동리가]\s*\d/
const ROAD = /(대로|로|길)\s*\d/
const normalize = (text: string) => text.toLowerCase().replace(/[\s(),.-]/g, '')

/** The form that the person has in mind, judged by the first results. */
export function preferredAddressForm(keyword: string, results: AddressTexts[]): AddressForm {
  const score = (form: AddressForm) =>
    results.slice(0, 5).reduce((sum, texts) => sum + similarity(keyword, texts[form]), 0)
  const lot = score('jibun') + (LOT.test(keyword) ? 30 : 0)
  const road = score('road') + (ROAD.test(keyword) ? 30 : 0)
  return lot > road ? 'jibun' : 'road'
}

function similarity(keyword: string, address: string) {
  const [wanted, text] = [normalize(keyword), normalize(address)]
  if (!wanted || !text) return 0
  const words = keyword.split(/\s+/).map(normalize)
  return (text.includes(wanted) ? 100 : 0) + 10 * words.filter((word) => word && text.includes(word)).length
}
