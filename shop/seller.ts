/** What a phone dials: digits and a leading plus. */
export const phoneLink = (phone: string) => `tel:${phone.replace(/[^\d+]/g, '')}`
