import { toLabelOptions } from './labelIn'

/** Labels of rides and of the notices about them. */
export const DIRECTION_LABELS = { boarding: '탑승', off: '하차' }
export const DIRECTIONS = toLabelOptions(DIRECTION_LABELS)
