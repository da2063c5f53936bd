import { daysLater, todayInSeoul, weekdayOf } from '../src/utils/dates'

/** When the first two lessons of the sample were held last: journeys are made on every day of the week. */
export const lessonDay = [0, -1, -2]
  .map((days) => daysLater(todayInSeoul(), days))
  .find((day) => '월수금'.includes(weekdayOf(day)))!
