import { reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { homepages } from '../../../../local-server/tables/homepage'
import { toolUsage } from '../../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../../tests/page'
import HomepageStartModal from './HomepageStartModal.vue'

const server = useLocalServer()
const switchOf = (center: string) =>
  server.world.rows(toolUsage, center).rows.find(({ tool }) => tool === 'homepage')!

async function start(center: string) {
  await server.signIn('owner', center)
  const started: unknown[] = []
  const props = reactive({
    modelValue: true,
    code: center,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
    onStarted: (homepage: unknown) => started.push(homepage),
  })
  await mountApp(HomepageStartModal, props, `/center/${center}/extensions`)
  await settled()
  return { props, started }
}

it('creates a private homepage at an available address', async () => {
  const { started } = await start('B2')
  await fill('홈페이지 주소 이름', '소리샘')
  await press('중복 확인')
  await says('영문 소문자·숫자·하이픈으로 3~40자를 입력해 주세요.')
  await fill('홈페이지 주소 이름', 'happy-academy')
  await press('중복 확인')
  await says('이미 사용 중인 주소입니다.')
  expect(button('만들기').disabled).toBe(true)

  await fill('홈페이지 주소 이름', 'SoriSaem')
  await press('중복 확인')
  await says('사용할 수 있는 주소입니다.')
  expect(field('홈페이지 주소 이름').value).toBe('sorisaem')
  await fill('홈페이지 주소 이름', 'sorisaem2')
  expect(button('만들기').disabled).toBe(true)
  await press('중복 확인')
  await press('만들기')
  await vi.waitFor(() => expect(started).toEqual([{ code: 'B2', setup: true }]))
  expect(server.world.rows(homepages, 'B2').rows).toMatchObject([
    { subdomain: 'sorisaem2', status: 'private' },
  ])
})

it('offers the homepage that a colleague has created meanwhile, instead of creating a second one', async () => {
  await start('B2')
  await fill('홈페이지 주소 이름', 'sorisaem')
  await press('중복 확인')
  await says('사용할 수 있는 주소입니다.')
  server.world.rows(homepages, 'B2').rows.push(server.world.rows(homepages, 'A1').rows[0]!)
  await press('만들기')
  await says('기존 내용과 주소로 홈페이지가 다시 공개됩니다.')
  expect(server.world.rows(homepages, 'B2').rows).toHaveLength(1)
})

it('warns that an existing homepage becomes public again, and asks again after a colleague’s change', async () => {
  switchOf('A1').enabled = false
  const { started } = await start('A1')
  await says('기존 내용과 주소로 홈페이지가 다시 공개됩니다.')
  switchOf('A1').enabled = true
  await press('사용 시작')
  await vi.waitFor(() => expect(started).toEqual([{ code: 'A1', setup: false }]))
})

it('opens an existing homepage after the check succeeds at the second attempt', async () => {
  server.world.faults.push({ route: 'GET /homepage/status/', status: 500 })
  const { started } = await start('A1')
  await press('다시 확인')
  await vi.waitFor(() => expect(started).toEqual([{ code: 'A1', setup: false }]))
})
