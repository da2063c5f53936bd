import type { TagArea } from '../../src/api/tags'
import type { Call } from '../core/server'
import { table, type Row } from '../core/store'

interface TagRow extends Row {
  name: string
  color: string
}
const tagTable = (area: TagArea, tags: [name: string, color: string][]) =>
  table<TagRow>(`${area} tags`, () => tags.map(([name, color], index) => ({ id: index + 1, name, color })))

export const tags: Record<TagArea, ReturnType<typeof tagTable>> = {
  member: tagTable('member', [
    ['초급', '#3B82F6'],
    ['선수반', '#EF4444'],
    ['형제 할인', '#FDE68A'],
    ['오전반', '#DCFCE7'],
    ['차량 이용', '#6D28D9'],
    ['알레르기 주의', '#FACC15'],
    ['흰띠', '#F3F4F6'],
    ['노란띠', '#FACC15'],
    ['초록띠', '#22C55E'],
    ['파란띠', '#3B82F6'],
    ['빨간띠', '#EF4444'],
    ['품띠', '#1D4ED8'],
    ['화이트 벨트', '#F3F4F6'],
    ['블루 벨트', '#3B82F6'],
    ['퍼플 벨트', '#8B5CF6'],
  ]),
  staff: tagTable('staff', [
    ['팀장', '#1D4ED8'],
    ['상담팀', '#14B8A6'],
  ]),
  lesson: tagTable('lesson', [
    ['정규반', '#22C55E'],
    ['특강', '#F59E0B'],
  ]),
  consultation: tagTable('consultation', [
    ['신규 상담', '#3B82F6'],
    ['재상담', '#8B5CF6'],
    ['진로 상담', '#F4C4D4'],
  ]),
}
/** The centre's tags with these keys, as records show them. */
export const tagDetails = (call: Call, area: TagArea, ids: unknown[]) =>
  call.rows(tags[area]).rows.filter((tag) => ids.some((id) => String(id) === String(tag.id)))

/** Counts the most used tags in these records. Each record is a list of tag ids. */
export const tagDistribution = (call: Call, area: TagArea, records: number[][]) =>
  call
    .rows(tags[area])
    .rows.map(({ id, name, color }) => ({
      label: name,
      color,
      count: records.filter((keys) => keys.includes(id)).length,
    }))
    .sort((a, b) => b.count - a.count)
    .slice(0, 6)

/** Returns a record's tag ids after a bulk change, which may contain ids as numbers or as text. */
export function changedTags(keys: number[], { add_tag_ids = [], remove_tag_ids = [] }: Record<string, any>) {
  const removed = new Set(remove_tag_ids.map(Number))
  return [...new Set([...keys, ...add_tag_ids.map(Number)])].filter((key) => !removed.has(key))
}
