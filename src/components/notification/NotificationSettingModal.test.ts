import { DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { centerSettings } from '../../../local-server/tables/centerSettings'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import NotificationSettingModal from './NotificationSettingModal.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const stored = () => server.world.rows(centerSettings).get(1)

async function open() {
  await server.signIn('owner', 'A1')
  await mountApp(NotificationSettingModal, { modelValue: true }, '/center/A1')
  await vi.waitFor(() => expect(page.findAll('textarea')).toHaveLength(3))
}

test('saves the texts beside the other settings', async () => {
  await open()
  await page.findAll('textarea')[2]!.setValue('{{ 이름 }} 하원')
  await press('저장')
  await says('저장했습니다.')
  expect(stored()).toMatchObject({
    leave_message: '{{ 이름 }} 하원',
    kakao_attendance_template_code: 'A-101',
    bank_name: '한빛은행',
  })
})

test('keeps the changes of another admin, and names texts that both have changed', async () => {
  await open()
  await page.findAll('textarea')[2]!.setValue('{{ 이름 }} 하원')
  Object.assign(stored(), { leave_message: '집으로 갔습니다.', payment_message: '새 계좌로 부탁드립니다.' })
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 하원 메시지.')
  await press('저장')
  await says('저장했습니다.')
  expect(stored()).toMatchObject({
    leave_message: '{{ 이름 }} 하원',
    payment_message: '새 계좌로 부탁드립니다.',
  })
})

test('keeps the template codes when the list of templates cannot be loaded', async () => {
  server.world.faults = [{ route: 'GET /notification/templates/', status: 502 }]
  await open()
  stored().kakao_attendance_template_code = 'B-202'
  await press('저장')
  await says('저장했습니다.')
  expect(stored().kakao_attendance_template_code).toBe('B-202')
})

test('a template with an unknown variable is shown instead of saved', async () => {
  stored().kakao_off_template_code = 'C-303'
  await open()
  await press('저장')
  await says('지원하지 않는 변수가 있습니다.')
  await says('하차 알림 템플릿 코드')
  await says('지원하지 않는 변수: 학생명.')
  await vi.waitFor(() => expect(document.activeElement!.textContent).toContain('C-303'))
})
