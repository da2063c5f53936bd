import { toLabelOptions } from './labelIn'

/** Of a ride, and of the alert that tells of it. */
export const DIRECTION_LABELS = { boarding: '탑승', off: '하차' }
export const DIRECTIONS = toLabelOptions(DIRECTION_LABELS)
