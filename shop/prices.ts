import { formatWon } from '@/utils/won'

/** Shipping that costs nothing has a word of its own. */
export const formatDelivery = (price: number) => (price ? formatWon(price) : '무료')
