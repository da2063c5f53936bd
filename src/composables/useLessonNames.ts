import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import { daysOfLesson, timesOfLesson } from '@/api/lessonWeek'
import { listLessons, type Lesson, type LessonKey } from '@/api/lessons'
import { useStaffAccess } from '@/core/center/staffAccess'
import { dottedDate } from '@/utils/dates'
import { namesakesAmong, personId } from '@/utils/namesakes'
import { useCenter } from './useCenter'
import { useLoad } from './useLoad'

type NamedLesson = Partial<Omit<Lesson, 'id'>> & { id: LessonKey }

/**
 * Tells lessons with the same name apart, mostly a term and the next. The returned function gives "초등부", or "초등부(2027.03.02~)" if
 * another 초등부 is among them. Days and times that the rows don't contain are loaded once; the names show meanwhile.
 */
export function useLessonNames(lessons: MaybeRefOrGetter<readonly NamedLesson[] | undefined>) {
  const center = useCenter()
  const access = useStaffAccess(center)
  const namesakes = computed(() =>
    namesakesAmong((toValue(lessons) ?? []).map((lesson) => ({ ...lesson, name: lesson.title, lesson }))),
  )
  const isUntold = ({ lesson }: { lesson: NamedLesson }) => !('lesson_days' in lesson)
  const { data } = useLoad({
    key: () => namesakes.value.some(isUntold) && access.can('lessons') && center,
    read: listLessons,
    failure: '',
  })
  const details = computed(
    () =>
      new Map(
        namesakes.value.map(({ lesson }) => {
          const known = data.value?.find(({ id }) => String(id) === String(lesson.id))
          return [personId(lesson), heldWhen(known ?? lesson)]
        }),
      ),
  )
  return ({ id, title = '' }: NamedLesson) => {
    const detail = details.value.get(personId({ id }))
    return detail ? `${title}(${detail})` : title
  }
}

function heldWhen(lesson: NamedLesson) {
  if (lesson.end_day) return `~${dottedDate(lesson.end_day)}`
  if (lesson.start_day) return `${dottedDate(lesson.start_day)}~`
  return [daysOfLesson(lesson).join('·'), timesOfLesson(lesson).join(', ')].filter(Boolean).join(' ')
}
