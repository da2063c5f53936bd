import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { tellSavedFile } from '@/core/device/savedFile'
import { keepFocus } from '@/core/overlay/keepFocus'
import { createLatestReads } from '@/utils/latestReads'
import {
  attendanceCardNumber,
  downloadAttendanceCardFile,
  packAttendanceCards,
  printAttendanceCards,
  renderAttendanceCard,
  type CardBatch,
  type CardFormat,
  type CardMember,
} from './attendanceCards'

const PREVIEWS = 6

type RunningBatch = CardBatch & { signal: AbortSignal }

/** Creates members' cards: previews by page, and one save or print at a time. Closing the dialog cancels both. */
export function useAttendanceCards(members: () => CardMember[], isOpen: () => boolean) {
  const format = ref<CardFormat>('qr')
  const page = ref(1)
  const previews = shallowRef<string[]>([])
  const isDrawing = ref(false)
  /** Progress of the running save or print. */
  const progress = ref<{ done: number; total: number }>()
  const error = ref('')
  const latest = createLatestReads()

  const printable = computed(() => members().filter(attendanceCardNumber))
  const excluded = computed(() => members().filter((member) => !attendanceCardNumber(member)))
  const pages = computed(() => Math.ceil(printable.value.length / PREVIEWS))
  const onPage = computed(() => printable.value.slice((page.value - 1) * PREVIEWS, page.value * PREVIEWS))
  /** Changes only if the content of the cards does, not with every new list of the same members. */
  const shownMembers = () =>
    JSON.stringify(printable.value.map(({ id, name, member_id }) => [id, name, member_id]))

  watch(isOpen, stop)
  watch([shownMembers, format], () => (page.value = 1))
  watch([shownMembers, format, page], drawPreviews, { immediate: true })
  onScopeDispose(latest.dispose)

  return reactive({
    format,
    page,
    pages,
    onPage,
    previews,
    isDrawing,
    progress,
    error,
    printable,
    excluded,
    save,
    print,
  })

  async function drawPreviews() {
    const signal = latest.start('previews')
    if (!isOpen()) return
    clear()
    isDrawing.value = true
    try {
      await document.fonts.ready
      const drawn = await Promise.all(
        onPage.value.map((member) => renderAttendanceCard(member, format.value)),
      )
      if (!signal.aborted) previews.value = drawn
    } catch {
      if (!signal.aborted) error.value = '카드를 만들지 못했습니다. 다시 열어 주세요.'
    } finally {
      if (!signal.aborted) isDrawing.value = false
    }
  }

  function clear() {
    previews.value = []
    error.value = ''
  }

  function stop() {
    latest.cancelAll()
    progress.value = undefined
  }

  function print() {
    return makeCards(({ images, signal }) =>
      printAttendanceCards(images, { isCancelled: () => signal.aborted }),
    )
  }

  function save() {
    return makeCards(async (batch) => {
      const { name, contents } = await packAttendanceCards(batch)
      if (batch.signal.aborted) return
      tellSavedFile(await downloadAttendanceCardFile(contents, name))
    })
  }

  /** Creates one batch of cards at a time. The dialog is locked meanwhile. */
  async function makeCards(finish: (batch: RunningBatch) => Promise<void>) {
    if (progress.value || !printable.value.length) return
    const signal = latest.start('files')
    const batch = { members: printable.value, format: format.value, images: [], signal }
    error.value = ''
    progress.value = { done: 0, total: batch.members.length }
    await keepFocus(async () => {
      try {
        await drawCards(batch)
        if (!signal.aborted) await finish(batch)
      } catch {
        if (!signal.aborted) error.value = '카드를 저장하거나 인쇄하지 못했습니다. 다시 시도해 주세요.'
      }
      if (!signal.aborted) progress.value = undefined
    })
  }

  /** Draws the cards one by one, so that the page stays responsive and shows the progress. */
  async function drawCards({ members: chosen, format: chosenFormat, images, signal }: RunningBatch) {
    for (const member of chosen) {
      images.push(await renderAttendanceCard(member, chosenFormat))
      if (signal.aborted) return
      progress.value = { done: images.length, total: chosen.length }
      await new Promise((drawn) => setTimeout(drawn))
    }
  }
}
