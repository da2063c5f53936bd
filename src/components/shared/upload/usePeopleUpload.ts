import { computed, onBeforeUnmount, ref, shallowRef } from 'vue'
import type { UploadAnswer } from '@/api/members'
import { useWrite } from '@/composables/useWrite'
import { tellSavedFile } from '@/core/device/savedFile'
import { logFailure } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { saveFile } from '@/utils/download'
import { readTableFile } from '@/utils/workbook/readTableFile'
import {
  failureFileName,
  failureWorkbook,
  normalizedWorkbook,
  readUpload,
  uploadTemplate,
  type PeopleSheet,
  type UploadPreview,
} from './peopleUpload'

const UNREADABLE = '파일을 읽지 못했습니다. 파일 형식과 양식을 확인해 주세요.'
const UNCERTAIN = '업로드를 완료하지 못했습니다. 등록 목록에서 반영 여부를 확인해 주세요.'

export type SendWorkbook = (center: string, workbook: File) => Promise<UploadAnswer>

/** A workbook on its way to the server: chosen, checked, sent once, with the rows that were refused. */
export function usePeopleUpload(owner: {
  isOpen: () => boolean
  centerCode: () => string
  people: () => PeopleSheet
  send: SendWorkbook
  uploaded: () => void
  close: () => void
}) {
  const notifications = useNotifications()
  const file = shallowRef<File | null>(null)
  const preview = shallowRef<UploadPreview>()
  const failures = shallowRef<{ row: number; reason: string }[]>([])
  const isReading = ref(false)
  const { busy: isUploading, run } = useWrite(UNCERTAIN, {
    owner: () => owner.isOpen() && owner.centerCode(),
    uncertain: UNCERTAIN,
    tell(text, problem) {
      notifications.error(text)
      // The message sends the user to the list: it has to be a fresh one.
      if (problem === 'uncertain') owner.uploaded()
    },
  })
  /** Something of this file is in the centre's list already: it is not sent again. */
  const wasApplied = ref(false)
  let reading = 0
  onBeforeUnmount(() => reading++)

  const canUpload = computed(
    () =>
      !isUploading.value &&
      !isReading.value &&
      !wasApplied.value &&
      !!preview.value &&
      !preview.value.hasErrors,
  )
  return {
    file,
    preview,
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
    isReading.value = wasApplied.value = false
  }

  async function choose(chosen: File | null) {
    clear()
    if (!chosen) return
    if (!/\.xlsx$/i.test(chosen.name)) return void notifications.error('xlsx 파일만 업로드할 수 있습니다.')
    const mine = reading
    file.value = chosen
    isReading.value = true
    try {
      const rows = await readTableFile(chosen).catch(() => {
        throw new ClientError(UNREADABLE)
      })
      if (mine === reading) preview.value = readUpload(rows, owner.people())
    } catch (cause) {
      if (mine === reading) notifications.error(cause instanceof ClientError ? cause.message : UNREADABLE)
    } finally {
      if (mine === reading) isReading.value = false
    }
  }

  async function upload() {
    if (isUploading.value || isReading.value || wasApplied.value || !preview.value) return
    if (!file.value) return void notifications.error('엑셀 파일을 선택해 주세요.')
    if (preview.value.hasErrors) return void notifications.error('오류가 있는 셀을 먼저 수정해 주세요.')
    const [chosen, checked, center] = [file.value, preview.value, owner.centerCode()]
    await run(
      async () => {
        const workbook = await normalized(chosen, checked)
        return { answer: await owner.send(center, workbook), isSame: workbook === chosen }
      },
      ({ answer, isSame }) => apply(answer, isSame ? undefined : checked.places),
    )
  }

  async function normalized(chosen: File, checked: UploadPreview) {
    try {
      return await normalizedWorkbook(chosen, checked, owner.people())
    } catch (cause) {
      logFailure('people-upload', cause)
      return chosen
    }
  }

  /** The server counts the rows of the workbook it got; the user looks for them in the chosen file. */
  async function apply(
    { created = [], updated = [], errors: refused = [], global_error }: UploadAnswer,
    places?: number[],
  ) {
    const errors = refused.map((failure) => ({ ...failure, row: places?.[failure.row - 2] ?? failure.row }))
    wasApplied.value = created.length + updated.length > 0
    failures.value = errors
    if (global_error) return void notifications.error(global_error)
    const summary = [
      created.length && `신규 ${created.length}명`,
      updated.length && `수정 ${updated.length}명`,
      errors.length && `실패 ${errors.length}건`,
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
