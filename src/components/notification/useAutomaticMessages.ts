import { computed, nextTick, onScopeDispose, reactive, ref, watch } from 'vue'
import {
  changeAutomaticMessages,
  listAlimTalkTemplates,
  readAutomaticMessages,
  type AlimTalkTemplate,
} from '@/api/automaticMessages'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { logFailure, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { createLatestReads } from '@/utils/latestReads'
import {
  EVENTS,
  fieldOf,
  GROUPS,
  messageValues,
  templateText,
  variableProblem,
  type Channel,
  type MessageEvent,
} from './automaticMessages'

export type AutomaticMessages = ReturnType<typeof useAutomaticMessages>

const UNLINKED =
  '환경설정 → 연동 정보에서 팝빌 계정을 먼저 연결해 주세요. 일반 문자 설정은 저장할 수 있습니다.'
const NO_TEMPLATES = '알림톡 템플릿을 불러오지 못했습니다. 일반 문자 설정은 저장할 수 있습니다.'
const NOT_SAVED = '저장하지 못했습니다. 다시 시도해 주세요.'
const WRONG_VARIABLES =
  '지원하지 않는 변수가 있습니다. 일반 문자와 카카오 알림톡의 표시된 항목을 확인해 주세요.'

const CHANNELS: Channel[] = ['message', 'template']
const FIELD_LABELS = Object.fromEntries(
  EVENTS.flatMap((event) => CHANNELS.map((channel) => [fieldOf(event, channel), event.labels[channel]])),
)

/** State of the dialog that edits a centre's automatic messages and their KakaoTalk templates. */
export function useAutomaticMessages(isOpen: () => boolean, center: string) {
  const values = reactive(messageValues())
  /** The values when the dialog opened. */
  let before = messageValues()
  const edits = createRecordEdits<typeof before>(NOT_SAVED, FIELD_LABELS)
  const templates = ref<AlimTalkTemplate[]>([])
  const tab = ref<Channel>('message')
  /** Labels of the unfolded groups. */
  const openGroups = ref([GROUPS[0]!.label])
  const loading = ref(false)
  const ready = ref(false)
  const reloading = ref(false)
  const isLinked = ref(false)
  const loadError = ref('')
  const templateError = ref('')
  const reads = createLatestReads()
  /** Renewed when the dialog opens or closes, so that the result of an earlier save isn't shown. */
  let reading: AbortSignal
  const write = useWrite(NOT_SAVED, {
    owner: () => reading,
    uncertain: UNCERTAIN_BUT_REPEATABLE,
  })
  const { busy: saving, error: saveError } = write
  const canSave = computed(() => ready.value && !saving.value && !reloading.value && !loadError.value)

  watch(isOpen, load, { immediate: true })
  watch(tab, () => (openGroups.value = [GROUPS[0]!.label]), { flush: 'sync' })
  onScopeDispose(reads.dispose)
  return reactive({
    values,
    templates,
    tab,
    openGroups,
    loading,
    ready,
    saving,
    reloading,
    loadError,
    templateError,
    saveError,
    canSave,
    load,
    reloadTemplates,
    previewOf,
    problemOf,
    save,
  })

  async function load() {
    const signal = (reading = reads.start())
    if (!isOpen()) return
    loading.value = true
    ready.value = reloading.value = false
    loadError.value = templateError.value = ''
    write.reset()
    const [record, list] = await Promise.allSettled([
      readAutomaticMessages(center, signal),
      listAlimTalkTemplates(center, signal),
    ])
    if (signal.aborted) return
    loading.value = false
    if (record.status === 'rejected') {
      logFailure('automatic messages', record.reason)
      loadError.value = '알림 설정을 불러오지 못했습니다.'
      return
    }
    isLinked.value = !!record.value.popbill_id && !!record.value.popbill_corp_num
    if (list.status === 'fulfilled') templates.value = list.value
    else tellMissingTemplates(list.reason)
    before = messageValues(record.value)
    edits.clear()
    Object.assign(values, before)
    ready.value = true
  }

  function tellMissingTemplates(error: unknown) {
    logFailure('message templates', error)
    templateError.value = isLinked.value ? NO_TEMPLATES : UNLINKED
  }

  async function reloadTemplates() {
    if (reloading.value || saving.value) return
    const signal = reading
    reloading.value = true
    try {
      const list = await listAlimTalkTemplates(center, signal)
      if (signal.aborted) return
      isLinked.value = true
      templates.value = list
      templateError.value = ''
    } catch (error) {
      if (!signal.aborted) tellMissingTemplates(error)
    } finally {
      if (!signal.aborted) reloading.value = false
    }
  }

  function previewOf(event: MessageEvent) {
    const code = values[fieldOf(event, 'template')]
    return templateText(templates.value.find(({ templateCode }) => templateCode === code))
  }

  function problemOf(event: MessageEvent, channel: Channel) {
    if (channel === 'message') return variableProblem(values[fieldOf(event, channel)]!, channel)
    return templateError.value ? '' : variableProblem(previewOf(event), channel)
  }

  /** Returns whether everything was saved. */
  async function save() {
    if (!canSave.value) return false
    write.reset()
    if (await showProblem()) return false
    return write.run(send)
  }

  async function send() {
    const present = readAutomaticMessages(center).then(messageValues)
    return changeAutomaticMessages(center, request(await edits.mergeWhole(present, values, before)))
  }

  async function showProblem() {
    for (const channel of CHANNELS) {
      const wrong = EVENTS.find((event) => problemOf(event, channel))
      if (!wrong) continue
      tab.value = channel
      await nextTick()
      const { label } = GROUPS.find(({ events }) => events.includes(wrong))!
      openGroups.value = [...new Set([...openGroups.value, label])]
      saveError.value = WRONG_VARIABLES
      return true
    }
    return false
  }

  /** Returns the values to save. Without the list of templates, the server keeps its template codes. */
  function request(texts: typeof before) {
    const channels: Channel[] = templateError.value ? ['message'] : CHANNELS
    const fields = channels.flatMap((channel) => EVENTS.map((event) => fieldOf(event, channel)))
    return Object.fromEntries(fields.map((field) => [field, texts[field] ?? '']))
  }
}
