import { digitsOnly } from '@/utils/digits'

const FRONT = 6
const BACK = 7

/** Splits a resident registration number into the two halves in which it is typed. */
export const splitResidentNumber = (text: string): [front: string, back: string] => {
  const digits = digitsOnly(text)
  return [digits.slice(0, FRONT), digits.slice(FRONT, FRONT + BACK)]
}

export const composeResidentNumber = (front: string, back: string) => (back ? `${front}-${back}` : front)

/** Whether the number is empty or complete, with a valid birth date. */
export const validateResidentNumber = (text: string) =>
  !text || /^\d\d(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])-[1-8]\d{6}$/.test(text)
