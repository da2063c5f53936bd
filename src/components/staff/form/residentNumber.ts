import { digitsOnly } from '@/utils/digits'

const FRONT = 6
const BACK = 7

/** The two halves in which a resident registration number is typed. */
export const splitResidentNumber = (text: string): [front: string, back: string] => {
  const digits = digitsOnly(text)
  return [digits.slice(0, FRONT), digits.slice(FRONT, FRONT + BACK)]
}

export const composeResidentNumber = (front: string, back: string) => (back ? `${front}-${back}` : front)

/** Nobody has to give one; who does gives a date of birth and a whole second half. */
export const validateResidentNumber = (text: string) =>
  !text || /^\d\d(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])-[1-8]\d{6}$/.test(text)
