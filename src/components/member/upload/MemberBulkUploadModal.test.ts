import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { writeWorkbook } from '@/utils/workbook/write'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, press, says } from '../../../../tests/page'
import { enterPhoneApp } from '../../../../tests/phoneApp'
import MemberBulkUploadModal from './MemberBulkUploadModal.vue'

const server = useLocalServer()
const page = () => document.body.textContent!.replace(/\s+/g, ' ')

async function choose(name: string, content: BlobPart, onUploaded = vi.fn()) {
  await server.signIn()
  const dialog = { modelValue: true, centerCode: 'A1', onUploaded }
  await mountApp(MemberBulkUploadModal, dialog, '/center/A1/member')
  const picker = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(picker, 'files', { value: [new File([content], name)] })
  picker.dispatchEvent(new Event('change', { bubbles: true }))
}

it('names refused rows by their place in the chosen file', async () => {
  const uploaded = vi.fn()
  const rows = [
    ['봄학기 명단'],
    [],
    ['회원번호', '이름'],
    ['필수 · 숫자', '필수'],
    ['9001', '하은'],
    ['가나', '서준'],
  ]
  await choose('명단.xlsx', writeWorkbook({ name: '명단', rows }), uploaded)
  await vi.waitFor(() => expect(page()).toContain('총 2건'))
  button('업로드').click()
  await vi.waitFor(() => expect(page()).toContain('6행 오류'))
  await flushPromises()
  expect(uploaded).toHaveBeenCalledOnce()
  expect(button('업로드').disabled).toBe(true)
})

it('says of a file that is no workbook what to look at', async () => {
  await choose('명단.xlsx', 'PK no workbook')
  await says('파일을 읽지 못했습니다. 파일 형식과 양식을 확인해 주세요.')
})

it('brings the form and the refused rows onto a phone, too', async () => {
  const documents = enterPhoneApp()
  await choose(
    '명단.xlsx',
    writeWorkbook({
      name: '명단',
      rows: [
        ['회원번호', '이름'],
        ['가나', '서준'],
      ],
    }),
  )
  await press('회원 샘플 엑셀 파일 다운로드')
  await says('엑셀 파일이 Documents 폴더에 저장되었습니다: member-upload-template.xlsx')
  await press('업로드')
  await vi.waitFor(() => expect(documents).toHaveLength(2))
  await says(`엑셀 파일이 Documents 폴더에 저장되었습니다: ${documents[1]}`)
})
