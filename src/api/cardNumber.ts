declare const onCard: unique symbol

/**
 * The four or five digits on the card of a member or employee. Records call it `member_id` and `staff_id`, as others call the
 * person's key: neither can stand where the other is wanted. The server sends text or a number; for people, `String()` writes it.
 */
export interface CardNumber {
  readonly [onCard]: true
}

/** What was typed, read from a card or made up, as such a number. */
export const cardNumber = (digits: number | string) => digits as unknown as CardNumber

/** Attendance cards and the kiosk take no others. */
export const isCardNumber = (digits: string) => /^\d{4,5}$/.test(digits)
