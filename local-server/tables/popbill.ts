import { table } from '../core/store'

/** Phone numbers that a centre has registered with the message service. */
export const senderNumbers = table('sender numbers', () => [
  { id: 1, number: '023124567' },
  { id: 2, number: '01029548813' },
])
