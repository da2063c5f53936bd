import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { writeWorkbook } from '@/utils/workbook/write'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button } from '../../../../tests/page'
import MemberBulkUploadModal from './MemberBulkUploadModal.vue'

const server = useLocalServer()
const page = () => document.body.textContent!.replace(/\s+/g, ' ')

it('names refused rows by their place in the chosen file', async () => {
  await server.signIn()
  const emitted = vi.fn()
  const dialog = { modelValue: true, centerCode: 'A1', onUploaded: emitted }
  await mountApp(MemberBulkUploadModal, dialog, '/center/A1/member')
  const rows = [
    ['봄학기 명단'],
    [],
    ['회원번호', '이름'],
    ['필수 · 숫자', '필수'],
    ['9001', '하은'],
    ['가나', '서준'],
  ]
  const picker = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(picker, 'files', {
    value: [new File([writeWorkbook({ name: '명단', rows })], '명단.xlsx')],
  })
  picker.dispatchEvent(new Event('change', { bubbles: true }))
  await vi.waitFor(() => expect(page()).toContain('총 2건'))
  button('업로드').click()
  await vi.waitFor(() => expect(page()).toContain('6행 오류'))
  await flushPromises()
  expect(emitted).toHaveBeenCalledOnce()
  expect(button('업로드').disabled).toBe(true)
})
