/*
 * Drives a form that turns typed names into groups and exposes its state as one reactive object.
 * Confirming the form parses the names into a setup; the main button then deals groups from that
 * setup and hands them to the reveal controller, with `show` as the step that displays them.
 * Replacing a shown result asks first. The setup keeps the raw form text beside the parsed data,
 * so leaving the form without confirming can restore the text it was made from.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isAsking } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { withParticle } from '@/utils/particles'
import { parseNameList, type NameEntry } from '../nameList'
import { useReveal } from '../reveal'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import { formatGroupPlan, makeGroups, planGroups, type Group, type GroupMode, type GroupPlan } from './groups'

/** Parsed participants and plan, with the form input that they were made from. */
interface GroupSetup {
  participants: NameEntry[]
  plan: GroupPlan
  input: { names: string; mode: GroupMode; count: string; size: string }
}

export function useGroupMaker(screen: {
  focusHeading: () => unknown
  focusNames: () => unknown
  closeStage: () => unknown
  clearOutput: () => unknown
}) {
  const names = ref('')
  const mode = ref<GroupMode>('count')
  const count = ref('2')
  const size = ref('4')
  const isFormOpen = ref(true)
  const groups = shallowRef<Group[]>()
  const setup = shallowRef<GroupSetup>()
  const isCountedDown = ref(false)
  const error = ref('')
  const announcement = ref('')
  let resultCount = 0

  const value = () => (mode.value === 'count' ? count.value : size.value)
  const namesRead = computed(() => quietly(() => parseNameList(names.value)) ?? [])
  const planPreview = computed(() => quietly(() => planGroups(namesRead.value.length, mode.value, value())))
  // The joined string has to match the initial values of the three refs above; otherwise an
  // untouched form would count as input.
  const holdsInput = computed(
    () =>
      names.value.trim() !== '' ||
      !!groups.value ||
      [mode.value, count.value, size.value].join() !== 'count,2,4',
  )

  const { reveal, controller } = useReveal(show, () => holdsInput.value)
  const question = useAskWithFocusReturn()
  // Runs synchronously, so an edit can't clear an error that is set after it in the same tick.
  watch([names, mode, count, size], () => (error.value = ''), { flush: 'sync' })

  return reactive({
    names,
    mode,
    count,
    size,
    isFormOpen,
    groups,
    setup,
    isCountedDown,
    error,
    announcement,
    reveal,
    namesRead,
    planPreview,
    prepare,
    group,
    edit,
    cancelEdit,
  })

  async function prepare() {
    if (reveal.value.busy || isAsking()) return
    error.value = ''
    let prepared: GroupSetup
    try {
      const participants = parseNameList(names.value, '편성할 이름을 한 줄에 한 명씩 입력해 주세요.')
      prepared = {
        participants,
        plan: planGroups(participants.length, mode.value, value()),
        input: { names: names.value, mode: mode.value, count: count.value, size: size.value },
      }
    } catch (cause) {
      if (!(cause instanceof ClientError)) throw cause
      error.value = cause.message
      return
    }
    // The prepared setup isn't stored before the question is answered, so a refusal leaves the old
    // setup beside the groups made from it.
    if (groups.value) return regroup('replace', prepared)
    setup.value = prepared
    isFormOpen.value = false
    screen.focusHeading()
  }

  /**
   * Handles the main button: shows the result during a countdown, asks before replacing a shown result, otherwise makes
   * groups.
   */
  function group() {
    if (reveal.value.busy) return controller.reveal()
    if (controller.locked || isAsking() || !setup.value) return
    if (groups.value) return regroup('reroll', setup.value)
    deal(setup.value)
  }

  async function regroup(kind: 'replace' | 'reroll', wanted: GroupSetup) {
    const isWanted = await question.ask({
      title: kind === 'replace' ? '변경한 내용으로 편성할까요?' : '조를 다시 편성할까요?',
      message: '기존 조 편성 결과가 바뀝니다. 필요한 결과는 먼저 복사하거나 인쇄해 주세요.',
      confirmText: '편성하기',
    })
    // Focus goes back before dealing, so it can't take focus away from the heading that `show`
    // focuses.
    await question.returnFocus()
    if (isWanted) deal(wanted)
  }

  function deal(wanted: GroupSetup) {
    error.value = ''
    try {
      // Both names shadow the form's ref and function: groups come from the stored plan, not from
      // later edits.
      const { mode, value } = wanted.plan
      const dealt = makeGroups(wanted.participants, mode, value)
      // If `makeGroups` throws, this isn't reached, and the previous setup and form state remain.
      setup.value = wanted
      isFormOpen.value = false
      controller.start({ groups: dealt, setup: wanted }, isCountedDown.value)
    } catch {
      error.value = '조를 편성하지 못했습니다. 다시 시도해 주세요.'
    }
  }

  function show(result: { groups: Group[]; setup: GroupSetup }) {
    groups.value = result.groups
    setup.value = result.setup
    // The running number makes each announcement a new text, even when the same plan is dealt
    // twice.
    resultCount++
    announcement.value = `${resultCount}번째 편성입니다. ${withParticle(formatGroupPlan(result.setup.plan), '으로')} 편성했습니다.`
    screen.clearOutput()
    screen.focusHeading()
  }

  function edit() {
    if (reveal.value.busy || isAsking()) return
    screen.closeStage()
    isFormOpen.value = true
    error.value = ''
    screen.focusNames()
  }

  function cancelEdit() {
    if (!setup.value) return
    const { input } = setup.value
    names.value = input.names
    mode.value = input.mode
    count.value = input.count
    size.value = input.size
    isFormOpen.value = false
    error.value = ''
    screen.focusHeading()
  }
}

/**
 * Swallows every error, which suits previews of half-typed input; `prepare` parses again to get
 * the message.
 */
function quietly<Result>(read: () => Result) {
  try {
    return read()
  } catch {
    return undefined
  }
}
