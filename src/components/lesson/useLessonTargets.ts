import { nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { lessonErrorMessage } from '@/api/lessonApplications'
import { listLessonMembers, listLessonToolMembers, readLessonTools, type LessonMember } from '@/api/lessons'
import { isFormer } from '@/api/members'
import { useCenter } from '@/composables/useCenter'
import { isCancelled, isForbidden } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { createLatestReads } from '@/utils/latestReads'
import { mapInPool } from '@/utils/pool'

const UNKNOWN_LESSON = '수업을 확인할 수 없습니다. 목록에서 다시 선택해 주세요.'
const FAILED = '수업을 불러오지 못했습니다. 다시 시도해 주세요.'

interface LessonTargetOptions {
  chosen: () => readonly number[]
  wantsMembers: () => boolean
  /** Preselects the lesson on screen if the field is empty. */
  initialize: () => boolean
  mostMembers: () => number
  /**
   * Applies a selection. `joined`: members to add, or `null` to leave the members as they are. `left`: members to remove; if
   * missing, `joined` replaces all members.
   */
  choose: (lessonIds: number[], joined: LessonMember[] | null, left?: LessonMember[]) => void
  /** Called with `true` while lessons or members are loading or couldn't be loaded: the form can't be saved then. */
  tellUnsettled: (isUnsettled: boolean) => void
  tellStarted: (choice: { lessonIds: number[]; members: LessonMember[] | null } | null) => void
}

/** Loads the lessons that a record can be assigned to, and the members of the chosen ones. */
export function useLessonTargets(options: LessonTargetOptions) {
  const center = useCenter()
  const route = useRoute()
  /** The lesson from which the learning tool was opened. Records of the tool belong to this lesson. */
  const fixedLesson = () => Number(route.query.lesson_context) || undefined
  const lessons = shallowRef<{ id: number; title: string }[]>([])
  /** Whether `lessons` has loaded. */
  let isRead = false
  const busy = ref(false)
  const error = ref('')
  /** Members of the lessons that were chosen last. Kept after all lessons have been removed. */
  let known = { lessons: '', members: [] as LessonMember[] }
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  watch(fixedLesson, start, { immediate: true })

  return { lessons, busy, error, fixedLesson, start, prepare, apply }

  function start() {
    isRead = false
    return work(async (signal) => {
      const answer = await readLessonTools(center, signal)
      if (signal.aborted) return
      lessons.value = answer.lessons ?? []
      const fixed = fixedLesson()
      if (route.query.lesson_context && !lessons.value.some(({ id }) => id === fixed))
        throw new ClientError(UNKNOWN_LESSON)
      let choice = null
      if (fixed && options.initialize() && !options.chosen().length) {
        const found = await membersOf([fixed], signal)
        if (signal.aborted) return
        choice = { lessonIds: [fixed], members: found && found.present }
        known = { lessons: String(fixed), members: found?.attending ?? [] }
        options.choose(choice.lessonIds, choice.members)
      }
      isRead = true
      await nextTick()
      if (!signal.aborted) options.tellStarted(choice)
    })
  }

  /** Call before the dialog opens. Loads the lessons if they are missing, or clears the error of an earlier selection. */
  async function prepare() {
    if (!isRead) await start()
    else if (error.value) {
      error.value = ''
      options.tellUnsettled(false)
    }
    return isRead
  }

  /** Returns whether the selection was applied. */
  async function apply(lessonIds: number[]) {
    let isApplied = false
    await work(async (signal) => {
      const [before, found] = await Promise.all([membersBefore(signal), membersOf(lessonIds, signal)])
      if (signal.aborted) return
      known = { lessons: lessonIds.join(), members: found?.attending ?? before }
      if (found) options.choose(lessonIds, without(found.present, before), without(before, found.attending))
      else options.choose(lessonIds, null)
      isApplied = true
    })
    return isApplied
  }

  async function work(task: (signal: AbortSignal) => Promise<void>) {
    const signal = reads.start()
    busy.value = true
    error.value = ''
    options.tellUnsettled(true)
    try {
      await task(signal)
    } catch (cause) {
      const text = await lessonErrorMessage(cause, FAILED)
      if (!signal.aborted && !isCancelled(cause)) error.value = text
    }
    if (signal.aborted) return
    busy.value = false
    options.tellUnsettled(!!error.value)
  }

  async function membersBefore(signal: AbortSignal) {
    const chosen = [...options.chosen()]
    const isKnown = !options.wantsMembers() || chosen.join() === known.lessons
    return isKnown ? known.members : listLessonToolMembers(center, chosen, signal)
  }

  async function membersOf(lessonIds: number[], signal: AbortSignal) {
    if (!options.wantsMembers() || !lessonIds.length) return null
    const [attending, enrolled] = await Promise.all([
      listLessonToolMembers(center, lessonIds, signal),
      mapInPool(lessonIds, (id) =>
        listLessonMembers(center, id, signal).catch((cause) => {
          // Staff who set homework may lack the right to list members.
          if (isForbidden(cause)) return []
          throw cause
        }),
      ),
    ])
    // Leave out former members: the user doesn't see the members that are added here.
    const present = without(attending, enrolled.flat().filter(isFormer))
    if (present.length > options.mostMembers())
      throw new ClientError(`대상은 한 번에 ${options.mostMembers()}명까지 선택해 주세요.`)
    return { attending, present }
  }
}

function without(members: LessonMember[], others: readonly Pick<LessonMember, 'id'>[]) {
  const ids = new Set(others.map(({ id }) => String(id)))
  return members.filter(({ id }) => !ids.has(String(id)))
}
