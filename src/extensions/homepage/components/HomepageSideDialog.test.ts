import { reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { homepages } from '../../../../local-server/tables/homepage'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../../tests/page'
import { useHomepageStore } from '../store'
import HomepageSideDialog from './HomepageSideDialog.vue'

const server = useLocalServer()
const stored = () => server.world.rows(homepages, 'A1').rows[0]!
const fault = (route: string, more: object) => server.world.faults.push({ route, ...more })

async function open(view: string, unsaved = false) {
  await server.signIn()
  await useHomepageStore().load('A1')
  const props = reactive({
    modelValue: true,
    view,
    unsaved,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
  })
  await mountApp(HomepageSideDialog, props, '/center/A1/extensions/homepage')
  await settled()
  return props
}

it('connects, checks and removes a domain, even if a request gets no response', async () => {
  const dialog = await open('settings')
  await press('연결 시작')
  await says('이 항목을 입력해 주세요.')
  await fill('연결할 주소', 'example')
  await press('연결 시작')
  await says('www처럼 앞 이름이 있는 도메인 주소를 입력해 주세요.')
  await press('닫기')
  await press('계속 작성')
  expect([dialog.modelValue, field('연결할 주소').value]).toEqual([true, 'example'])

  await fill('연결할 주소', 'www.hanbit.example.com')
  fault('POST /homepage/domain/', { lost: true })
  await press('연결 시작')
  await says('CNAMEwww.hanbit.example.comconnect.home.example.com')
  await press('연결 상태 확인')
  await says('소유 확인 중')
  const { domain } = stored()
  stored().domain = null
  await press('연결 상태 확인')
  await says('연결된 도메인이 없습니다.')
  stored().domain = domain
  await press('연결 해제')
  fault('DELETE /homepage/domain/', { status: 500 })
  await press('연결 해제')
  await says('서버 오류로 처리하지 못했습니다.')
  await press('연결 해제')
  await vi.waitFor(() => expect(stored().domain).toBeNull())
  await settled()
  await press('닫기')
  await vi.waitFor(() => expect(dialog.modelValue).toBe(false))
})

it('changes the address of the homepage, and keeps the input when the server refuses it', async () => {
  await open('settings')
  await press('주소 변경')
  await fill('홈페이지 주소 이름', 'hanbit-tkd')
  await press('중복 확인')
  await says('사용할 수 있는 주소입니다.')
  fault('POST /homepage/site/address/', { status: 400, body: { detail: '방금 다른 곳에서 사용했습니다.' } })
  await press('주소 변경')
  await says('방금 다른 곳에서 사용했습니다.')
  expect(field('홈페이지 주소 이름').value).toBe('hanbit-tkd')
  await press('주소 변경')
  await vi.waitFor(() => expect(stored().subdomain).toBe('hanbit-tkd'))
  await says('hanbit-tkd.home.example.com')
})

it('doesn’t change settings while the homepage has unsaved texts', async () => {
  const dialog = await open('settings', true)
  expect(button('주소 변경').matches(':disabled') || !!button('주소 변경').closest('fieldset:disabled')).toBe(
    true,
  )
  await press('닫고 편집 계속')
  await vi.waitFor(() => expect(dialog.modelValue).toBe(false))
})

it('shows figures of the chosen period only, after a failed request', async () => {
  fault('GET /homepage/metrics/', { status: 400, body: { detail: '집계를 읽지 못했습니다.' } })
  await open('statistics')
  await says('집계를 읽지 못했습니다.')
  expect(document.body.textContent).not.toContain('트래픽')
  await press('다시 시도')
  await says('페이지 방문412')
  await says('응답 요청18,240')
})
