import { lessonMakeupsApi, type Makeup } from '@/api/lessonMakeups'
import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'

/**
 * A make-up class stays when the absence is corrected that it was arranged for, until somebody cancels it. That is told once;
 * the next save changes the absence all the same.
 */
export function createMakeupReminder(center: string, lesson: string) {
  const told = new Set<string>()

  return async function remind(date: string, absent: readonly string[]) {
    if (!absent.length) return
    // Where nobody can look, the attendance counts more.
    const makeups = await read(absent.length === 1 ? absent[0]! : '').catch(() => [])
    const names = makeups
      .filter(
        ({ source_date, status, member_name }) =>
          source_date === date && ['pending', 'scheduled'].includes(status) && absent.includes(member_name),
      )
      .map(({ member_name }) => member_name)
      .filter((name) => !told.has(`${date}:${name}`))
    if (!names.length) return
    for (const name of names) told.add(`${date}:${name}`)
    throw new ClientError(
      `보강이 잡혀 있는 결석입니다: ${briefNames(names)}. 출결을 바꿔도 보강은 남으니 출결 내역의 ‘보강’에서 따로 취소해 주세요. 출결을 바꾸려면 다시 저장해 주세요.`,
    )
  }

  function read(q: string) {
    return fetchAllPages({
      fetchPage: ({ page }, signal) =>
        lessonMakeupsApi.list(center, lesson, { page: Number(page), q, status: 'active' }, signal),
      params: {},
      isCurrent: () => true,
      signal: new AbortController().signal,
    }) as Promise<Makeup[]>
  }
}
