import { mergeRecord } from '@/utils/mergeRecord'
import type { Evaluation } from './records'

/** Fields of an evaluation that can still be edited after it was created. */
type Named = Pick<Evaluation, 'title' | 'date'>
const namedOf = ({ title, date }: Named): Named => ({ title, date })

/** Merges the edited title and date with a colleague's version. */
export const mergeNames = (latest: Named, mine: Named, base: Named) =>
  mergeRecord(namedOf(latest), namedOf(mine), namedOf(base), { title: '평가명', date: '평가 기준일' })
