import { until } from '@vueuse/core'
import { computed, onBeforeUnmount, ref, shallowRef } from 'vue'
import type { UploadAnswer } from '@/api/members'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { tellSavedFile } from '@/core/device/savedFile'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { todayInSeoul } from '@/utils/dates'
import { saveFile } from '@/utils/download'
import { plainName } from '@/utils/personName'
import type { SheetRow } from '@/utils/workbook/readTableFile'
import { changedPeople, type ChangedPerson } from './changedPeople'
import { chooseSheet } from './chooseSheet'
import type { PeopleSheet } from './peopleSheet'
import { likenessOf, readUpload, type UploadPreview } from './readUpload'
import { effectsOf, nextFreeNumber, type RegisteredPerson, type RowEffect } from './registered'
import { failureFileName, failureWorkbook, normalizedWorkbook, uploadTemplate } from './uploadFiles'

const UNREADABLE = '파일을 읽지 못했습니다. 파일 형식과 양식을 확인해 주세요.'
const UNCERTAIN = '업로드를 완료하지 못했습니다. 등록 목록에서 반영 여부를 확인해 주세요.'

export interface UploadDoubt {
  /** "newer": the row now makes a change that the preview didn't show. */
  kind: NonNullable<RowEffect['doubt']> | 'newer'
  text: string
}
export type SendWorkbook = (center: string, workbook: File) => Promise<UploadAnswer>
export type ReadRegistered = (center: string, signal?: AbortSignal) => Promise<RegisteredPerson[]>

/** Reads a workbook, compares it with the registered people, sends it once and keeps the rows that were refused. */
export function usePeopleUpload(owner: {
  isOpen: () => boolean
  center: string
  people: () => PeopleSheet
  readRegistered: ReadRegistered
  knowsAll: () => boolean
  send: SendWorkbook
  uploaded: () => void
  close: () => void
}) {
  const notifications = useNotifications()
  const file = shallowRef<File | null>(null)
  const preview = shallowRef<UploadPreview>()
  /** The reason why there is no preview. */
  const problem = ref('')
  const failures = shallowRef<{ row: number; reason: string }[]>([])
  const isReading = ref(false)
  const { busy: isUploading, run } = useWrite(UNCERTAIN, {
    owner: owner.isOpen,
    uncertain: UNCERTAIN,
    tell(text, problem) {
      notifications.error(text)
      // The message refers the user to the list, so load it again.
      if (problem === 'uncertain') owner.uploaded()
    },
  })
  const person = () => owner.people().person
  const registered = useLoad({
    key: owner.center,
    open: owner.isOpen,
    read: (center, signal) => owner.readRegistered(center, signal),
    failure: () => `등록된 ${person()} 명단을 불러오지 못했습니다.`,
  })
  const comparison = useWrite(
    () => `등록된 ${person()} 명단과 비교하지 못해 업로드하지 않았습니다. 다시 시도해 주세요.`,
    { busy: isUploading, owner: owner.isOpen, uncertain: false },
  )
  /** The next free number. `undefined` for employees who don't see everybody. */
  const freeNumber = computed(() =>
    registered.data.value && owner.knowsAll() ? nextFreeNumber(registered.data.value) : undefined,
  )
  const effects = computed(
    () =>
      preview.value &&
      registered.data.value &&
      effectsOf(preview.value, registered.data.value, owner.knowsAll()),
  )
  const changesBy = (checked: UploadPreview, known: RowEffect[]) =>
    changedPeople(checked, known, owner.people(), todayInSeoul())
  const changed = computed(() =>
    preview.value && effects.value ? changesBy(preview.value, effects.value) : [],
  )
  /** Rows that the user must confirm before anything is sent, for example because they may overwrite another person. */
  const doubts = shallowRef<UploadDoubt[]>([])
  /** Sheets of the file that aren't read. */
  const otherSheets = shallowRef<string[]>([])
  /** Part of this file has been saved: it can't be sent again. */
  const wasApplied = ref(false)
  let reading = 0
  onBeforeUnmount(() => reading++)

  const canUpload = computed(
    () =>
      !isUploading.value &&
      !isReading.value &&
      !wasApplied.value &&
      !!preview.value &&
      !preview.value.errors.length,
  )
  return {
    file,
    preview,
    problem: computed(() => problem.value || comparison.error.value),
    registered,
    freeNumber,
    effects,
    changed,
    doubts,
    otherSheets,
    failures,
    isReading,
    isUploading,
    wasApplied,
    canUpload,
    choose,
    upload,
    saveFailures,
    saveTemplate,
  }

  function clear() {
    reading++
    file.value = null
    preview.value = undefined
    failures.value = []
    otherSheets.value = []
    problem.value = ''
    comparison.reset()
    isReading.value = wasApplied.value = false
  }

  async function choose(chosen: File | null) {
    clear()
    if (!chosen) return
    if (!/\.xlsx$/i.test(chosen.name)) {
      problem.value = 'xlsx 파일만 업로드할 수 있습니다.'
      return
    }
    const mine = reading
    file.value = chosen
    isReading.value = true
    try {
      const likeness = (rows: SheetRow[]) => likenessOf(rows, owner.people())
      const { rows, others } = await chooseSheet(chosen, likeness).catch((cause: Error) => {
        throw new ClientError(`${UNREADABLE}\n${cause.message}`)
      })
      // Wait for the registered people: the preview suggests free numbers.
      await until(registered.loading).toBe(false)
      if (mine !== reading) return
      otherSheets.value = others
      const known = {
        today: todayInSeoul(),
        registered: registered.data.value,
        knowsAll: owner.knowsAll(),
      }
      preview.value = readUpload(rows, owner.people(), known)
    } catch (cause) {
      if (mine === reading) problem.value = cause instanceof ClientError ? cause.message : UNREADABLE
    } finally {
      if (mine === reading) isReading.value = false
    }
  }

  /** Sends the workbook. `agreed`: the rows in `doubts` that the user has confirmed. */
  async function upload(agreed: UploadDoubt[] = []) {
    const [chosen, checked, center] = [file.value, preview.value, owner.center]
    if (!canUpload.value || !chosen || !checked) return
    let ready: File | undefined
    await comparison.run(
      async () => {
        const people = await owner.readRegistered(center)
        const known = effectsOf(checked, people, owner.knowsAll())
        return { people, known, workbook: await normalizedWorkbook(chosen, checked, owner.people(), known) }
      },
      ({ people, known, workbook }) => {
        const found = [
          ...known.flatMap((effect, index) => doubtOf(effect, checked, index) ?? []),
          ...unseenChanges(checked, known),
        ]
        registered.data.value = people
        const isAgreed = ({ text }: UploadDoubt) => agreed.some((one) => one.text === text)
        if (found.every(isAgreed)) ready = workbook
        else doubts.value = found
      },
    )
    if (!ready) return
    const workbook = ready
    await run(
      () => owner.send(center, workbook),
      (answer) => apply(answer, checked.places),
    )
  }

  /** Returns changes that the preview didn't show, because records have changed since. */
  function unseenChanges(checked: UploadPreview, known: RowEffect[]): UploadDoubt[] {
    const shown = new Set(linesOf(changed.value))
    const deleted = (effects.value ?? []).flatMap(({ changes }, index) => {
      const isNew = changes && !known[index]!.changes && !known[index]!.doubt
      return isNew ? `${checked.places[index]}행 ${changes.name} · 삭제됨 → 새로 등록` : []
    })
    return [...linesOf(changesBy(checked, known)), ...deleted]
      .filter((text) => !shown.has(text))
      .map((text) => ({ kind: 'newer', text }))
  }

  /**
   * Shows the result. The server's row numbers refer to the workbook that was sent; the user sees those of the chosen file.
   */
  async function apply(
    { created = [], updated = [], errors: refused = [], global_error }: UploadAnswer,
    places: number[],
  ) {
    const errors = refused.map((failure) => ({ ...failure, row: places[failure.row - 2] ?? failure.row }))
    wasApplied.value = created.length + updated.length > 0
    failures.value = errors
    if (global_error) return void notifications.error(global_error)
    const summary = [
      created.length && `신규 ${formatCount(created.length)}명`,
      updated.length && `수정 ${formatCount(updated.length)}명`,
      errors.length && `실패 ${formatCount(errors.length)}건`,
    ]
      .filter(Boolean)
      .join(', ')
    if (wasApplied.value) notifications.success(`${owner.people().person} 업로드 완료: ${summary}`)
    owner.uploaded()
    const [first] = errors
    if (!first) {
      clear()
      return owner.close()
    }
    notifications.info('실패 항목을 아래에서 확인하거나 엑셀로 저장할 수 있습니다.')
    notifications.error(`${first.row}행 오류: ${first.reason}`)
    await saveFailures()
  }

  async function saveFailures() {
    try {
      const workbook = await failureWorkbook(failures.value)
      tellSavedFile(await saveFile(workbook, failureFileName(owner.people().person)), '엑셀 파일')
    } catch {
      if (owner.isOpen()) notifications.error('실패 목록을 다운로드하지 못했습니다. 다시 시도해 주세요.')
    }
  }

  async function saveTemplate() {
    try {
      const workbook = await uploadTemplate(owner.people())
      tellSavedFile(await saveFile(workbook, owner.people().template.fileName), '엑셀 파일')
    } catch {
      notifications.error(owner.people().template.failure)
    }
  }
}

const linesOf = (people: ChangedPerson[]) =>
  people.flatMap(({ who, replaced, filled }) =>
    [...replaced, ...filled].map((change) => `${who} · ${change}`),
  )

function doubtOf({ doubt, changes, alike }: RowEffect, preview: UploadPreview, index: number) {
  if (!doubt) return
  const [number, name, birthday] = [preview.numberAt, preview.nameAt, preview.birthdayAt].map(
    (at) => preview.rows[index]![at]?.text,
  )
  const isBirthday = changes && plainName(changes.name) === plainName(name)
  const described = (person: string, birth?: string | null) =>
    isBirthday && birth ? `${person}(${birth})` : person
  const others = alike?.map((one) => `${one.number}번 ${one.name}`).join(', ')
  const text = {
    other: () => `${number}번: ${described(changes!.name, changes!.birth)} → ${described(name!, birthday)}`,
    unseen: () => `${number}번: ${name}`,
    alike: () => `${number}번: ${name} (${others})`,
    namesake: () => `${preview.places[index]}행 ${name}: ${others}`,
  }[doubt]()
  return { kind: doubt, text }
}
