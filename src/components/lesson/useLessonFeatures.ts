import { computed, ref, watch } from 'vue'
import {
  changeLessonFeatures,
  readLessonTools,
  type Lesson,
  type LessonFeatureChanges,
  type LessonToolSelection,
} from '@/api/lessons'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { isConflict } from '@/core/errors'
import { editedFields } from '@/utils/edits'
import { lessonTools } from '@/utils/lessonTools'
import { useLessonOperationSettings } from './useLessonOperationSettings'

interface Options {
  code: string
  lesson: Pick<Lesson, 'id'>
  /** The learning tools loaded by the page; missing until then. */
  state: () => LessonToolSelection | null | undefined
  canManage: () => boolean
  isAdmin: () => boolean
}
type Ticks = Record<string, boolean>

/** A form for one lesson's learning tools and operation settings, which are saved together. */
export function useLessonFeatures({ code, lesson, state, canManage, isAdmin }: Options) {
  const operations = useLessonOperationSettings(
    () => code,
    () => lesson.id,
  )
  void operations.load()

  const ticks = ref<Ticks>({})
  const before = ref<Ticks>({})
  const edits = createRecordEdits<Ticks>(
    '최신 학습 기능을 확인하지 못해 저장하지 않았습니다. 다시 시도해 주세요.',
  )
  /** The last save got no response, so the tools are sent again even if they were changed back. */
  const areToolsUnsure = ref(false)
  const areToolsDirty = computed(
    () => areToolsUnsure.value || editedFields(ticks.value, before.value).length > 0,
  )
  // Keep the user's changes when the page loads its tools again.
  watch(state, () => areToolsDirty.value || takeTools(), { immediate: true })

  const canChangeTools = computed(() => isAdmin() && state()?.is_admin === true)
  const canChangeOperations = computed(() => canManage() && operations.state.value?.can_manage === true)
  const { busy, error, problem, run, reset } = useWrite(
    '수업 기능을 저장하지 못했습니다. 다시 시도해 주세요.',
  )
  const dirty = computed(() => areToolsDirty.value || operations.dirty.value)
  const canSave = computed(
    () =>
      dirty.value &&
      !busy.value &&
      !operations.loading.value &&
      !operations.conflict.value &&
      (!operations.dirty.value || canChangeOperations.value) &&
      (!areToolsDirty.value || canChangeTools.value),
  )
  return { operations, ticks, dirty, canSave, canChangeTools, busy, error, reload, save }

  /** Returns the lesson's selected tools. Tools that the centre has switched off count as not selected. */
  function ticksOf({ selected, enabled }: LessonToolSelection): Ticks {
    return Object.fromEntries(
      lessonTools.map(({ id }) => [id, enabled[id] === true && Boolean(selected[lesson.id]?.includes(id))]),
    )
  }

  function takeTools() {
    const tools = state()
    ticks.value = tools ? ticksOf(tools) : {}
    before.value = { ...ticks.value }
  }

  function reload() {
    reset()
    return operations.load()
  }

  async function save(done: (answer: Awaited<ReturnType<typeof changeLessonFeatures>>) => unknown) {
    if (!canSave.value) return
    operations.error.value = ''
    const body: LessonFeatureChanges = { lesson_id: lesson.id }
    await operations.settle()
    try {
      if (operations.dirty.value) body.operation_settings = operations.buildPayload()
    } catch {
      return // The settings show the error.
    }
    await run(() => send(body), done)
    if (problem.value !== 'uncertain') return
    areToolsUnsure.value ||= !!body.tools
    if (body.operation_settings) await operations.refresh()
  }

  async function send(body: LessonFeatureChanges) {
    if (areToolsDirty.value) {
      // The whole list is sent, so merge the user's changes into the latest one to keep a colleague's.
      const latest = readLessonTools(code).then(ticksOf)
      const merged = await edits.mergeWhole(latest, ticks.value, before.value)
      body.tools = lessonTools.map(({ id }) => id).filter((id) => merged[id])
    }
    try {
      return await changeLessonFeatures(code, body)
    } catch (cause) {
      if (body.operation_settings && isConflict(cause)) await operations.markConflict(cause)
      throw cause
    }
  }
}
