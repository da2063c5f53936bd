/** Returns a `tel:` link with only digits and plus signs. */
export const phoneLink = (phone: string) => `tel:${phone.replace(/[^\d+]/g, '')}`
