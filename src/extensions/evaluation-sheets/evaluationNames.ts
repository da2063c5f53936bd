import { mergeRecord } from '@/utils/mergeRecord'
import type { Evaluation } from './records'

/** What can be changed of an evaluation once it is made. */
type Named = Pick<Evaluation, 'title' | 'date'>
const namedOf = ({ title, date }: Named): Named => ({ title, date })

/** A colleague was quicker: their name and day, unless they were edited here. */
export const mergeNames = (latest: Named, mine: Named, base: Named) =>
  mergeRecord(namedOf(latest), namedOf(mine), namedOf(base), { title: '평가명', date: '평가 기준일' })
