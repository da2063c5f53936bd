declare const onCard: unique symbol

/**
 * The four or five digits on the card of a member or employee. Records call it `member_id` and `staff_id`; other records use
 * these names for the person's key, so this type keeps the two apart. The server sends text or a number: use `String()` to
 * display it.
 */
export interface CardNumber {
  readonly [onCard]: true
}

/** Marks typed, scanned or generated digits as a card number. */
export const cardNumber = (digits: number | string) => digits as unknown as CardNumber

/** Whether attendance cards and the kiosk accept the number. */
export const isCardNumber = (digits: string) => /^\d{4,5}$/.test(digits)
