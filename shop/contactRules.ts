import { digitsOnly } from '@/utils/digits'

export const isPhone = (text: string) => /^0\d{8,10}$/.test(digitsOnly(text))
export const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim())

/** Returns the messages of all broken rules, by field. */
export const brokenRules = (rules: Record<string, [isMet: boolean, sentence: string]>) =>
  Object.fromEntries(
    Object.entries(rules).flatMap(([field, [isMet, sentence]]) => (isMet ? [] : [[field, sentence]])),
  )
