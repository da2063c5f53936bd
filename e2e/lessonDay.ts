import { daysLater, todayInSeoul, weekdayOf } from '../src/utils/dates'

/** The last day on which the first two sample lessons were held, so that the tests work on every day of the week. */
export const lessonDay = [0, -1, -2]
  .map((days) => daysLater(todayInSeoul(), days))
  .find((day) => '월수금'.includes(weekdayOf(day)))!
