import { effectScope, reactive, ref } from 'vue'
import { changeDriveFolder, readPickerConfig, readPickerToken, type FolderAnswer } from '@/api/integrations'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { loadPicker, showFolderPicker, type PickedFolder } from './googlePicker'
import type { CenterSetting } from './useCenterSetting'

export type DriveFolder = ReturnType<typeof useDriveFolder>

const NOT_OPENED = '폴더 선택을 열 수 없습니다.'
const NOT_SET = '저장 폴더를 설정하지 못했습니다. 드라이브 연결과 폴더 접근 권한을 확인해 주세요.'

/** Sets the Drive folder for the centre's files: it is picked in Google's dialog, confirmed and saved. */
export function useDriveFolder(setting: CenterSetting) {
  const notify = useNotifications()
  const access = { apiKey: '', appId: '' }
  const opening = useWrite(NOT_OPENED, { uncertain: NOT_OPENED, tell: (text) => notify.error(text) })
  // Has its own scope: moving files continues after the page is left, and its result must still be reported.
  const write = effectScope(true).run(() => useWrite(NOT_SET, { uncertain: NOT_SET, tell: tellFailure }))!
  const picked = ref<PickedFolder>()
  /** "change" if a folder was set before, whose files may move. */
  const mode = ref<'select' | 'change'>('select')
  const isConfirmOpen = ref(false)
  const isMoveOpen = ref(false)
  const isProgressOpen = ref(false)
  let isConfirmed = false
  return reactive({
    preparing: opening.busy,
    busy: write.busy,
    picked,
    mode,
    isConfirmOpen,
    isMoveOpen,
    isProgressOpen,
    openPicker,
    confirm,
    afterConfirm,
    set,
  })

  function openPicker() {
    if (write.busy.value)
      return void notify.info('저장 폴더를 바꾸는 중입니다. 끝난 뒤에 다시 선택해 주세요.')
    if (!setting.isDriveLinked) return void notify.error('먼저 구글 드라이브 연동을 완료해 주세요.')
    return opening.run(preparePicker, (token) => {
      mode.value = setting.form.gdrive_folder_id ? 'change' : 'select'
      showFolderPicker({ ...access, token }, take)
    })
  }

  async function preparePicker() {
    if (!(await readAccess()))
      throw new ClientError('Google API Key가 설정되지 않았습니다. 백엔드 설정을 확인해 주세요.')
    await loadPicker()
    const token = await readPickerToken(setting.center)
    if (!token) throw new ClientError('드라이브 토큰을 가져오지 못했습니다. 다시 연동해 주세요.')
    return token
  }

  /** Loads the keys for Google's dialog once per page. */
  async function readAccess() {
    if (access.apiKey) return true
    const { api_key, dev_key, app_id } = await readPickerConfig(setting.center)
    access.apiKey = (api_key || dev_key || '').trim()
    access.appId = (app_id ?? '').trim()
    return !!access.apiKey
  }

  function take(folder: PickedFolder) {
    if (!folder.id) return void notify.error('선택한 폴더 정보를 가져오지 못했습니다.')
    picked.value = folder
    isConfirmed = false
    isConfirmOpen.value = true
  }

  function confirm() {
    isConfirmed = true
    isConfirmOpen.value = false
  }

  /** Called when the dialog that confirms the folder has closed. Asks whether to move existing files, or sets the folder. */
  function afterConfirm() {
    if (!isConfirmed) forget()
    else if (mode.value === 'change') isMoveOpen.value = true
    else void set(false)
  }

  async function set(moves: boolean) {
    if (!picked.value) {
      notify.error('선택한 폴더 정보가 없습니다.')
      return forget()
    }
    if (write.busy.value) return
    isMoveOpen.value = false
    isProgressOpen.value = moves
    const { id } = picked.value
    await write.run(
      () => changeDriveFolder(setting.center, id, moves),
      (answer) => {
        const gdrive_folder_id = answer.gdrive_folder_id ?? ''
        setting.keep({ gdrive_folder_id, gdrive_folder_name: answer.gdrive_folder_name ?? '' })
        // After a failed move the server keeps the old folder.
        if (gdrive_folder_id === id)
          notify.success(mode.value === 'change' ? '저장 폴더 변경 완료' : '저장 폴더 선택 완료')
        tellMove(answer.move_result)
      },
    )
    isProgressOpen.value = false
    forget()
  }

  async function tellFailure(text: string, problem: string) {
    notify.error(text)
    if (problem === 'uncertain') await setting.readAgain('gdrive_folder_id', 'gdrive_folder_name')
  }

  function tellMove(result: FolderAnswer['move_result']) {
    if (!result?.attempted || result.moved) return
    const { error } = result
    notify.info(error ? `기존 파일 이동 일부 실패: ${error}` : '기존 파일 이동은 진행하지 않았습니다.')
  }

  function forget() {
    picked.value = undefined
    mode.value = 'select'
  }
}
