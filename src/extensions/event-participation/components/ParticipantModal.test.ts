import { defineComponent, h, ref, shallowRef } from 'vue'
import { beforeAll, expect, it, vi } from 'vitest'
import { eventEntries, eventPeople, events, eventTeams } from '../../../../local-server/tables/events'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../../tests/page'
import { eventParticipationApi as api } from '../api'
import ParticipantModal from './ParticipantModal.vue'

const PATH = 'POST /event-participation/events/{id}'
const server = useLocalServer()
beforeAll(fetchPanels)

async function open(member = '') {
  await server.signIn()
  const event = shallowRef(await api.event('A1', 1))
  const settings = await api.settings('A1')
  const isOpen = ref(true)
  const saved = vi.fn()
  const outdated = vi.fn()
  const before = [eventPeople, eventTeams, eventEntries].map(
    (table) => server.world.rows(table as never, 'A1').rows.length,
  )
  const Page = defineComponent(
    () => () =>
      h(ParticipantModal, {
        modelValue: isOpen.value,
        'onUpdate:modelValue': (now: boolean) => (isOpen.value = now),
        onRenewed: (now) => (event.value = now),
        onDone: saved,
        onOutdated: outdated,
        code: 'A1',
        event: event.value,
        settings,
        member,
        distinctName: ({ name }) => name ?? '',
      }),
  )
  const { wrapper } = await mountApp(Page, {}, '/center/A1/extensions/event-participation/1')
  const made = () =>
    [eventPeople, eventTeams, eventEntries].map((table, at) =>
      server.world.rows(table as never, 'A1').rows.slice(before[at]),
    )
  return { wrapper, saved, outdated, made }
}
async function chooseTeam() {
  document
    .getElementById(field('참가 부문').id)!
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  const choice = await vi.waitFor(() => button('단체전 · 단체'))
  choice.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
}

it('creates a guest and a team exactly once, whatever fails and is corrected in between', async () => {
  const { saved, made } = await open()
  await vi.waitFor(() => document.querySelector<HTMLElement>('[role=radio][value=external]')!.click())
  await fill('참가자 이름', '김외부')
  await chooseTeam()
  await vi.waitFor(() => expect(field('팀명')).toBeTruthy())
  await press('참가자 추가')
  await says('팀명을 입력해 주세요.')
  await fill('팀명', '한빛')
  server.world.faults.push({ route: `${PATH}/people/`, lost: true })
  await press('참가자 추가')
  await says('다시 눌러도 한 번만 처리됩니다.')
  expect(field('참가자 이름').disabled).toBe(true)
  server.world.faults.push({
    route: `${PATH}/entries/`,
    status: 400,
    body: { detail: '접수가 잠시 중단되었습니다.' },
  })
  await press('참가자 추가')
  await says('접수가 잠시 중단되었습니다.')
  await fill('팀명', '한빛 시범단')
  await fill('참가자 이름', '김외부인')
  await press('참가자 추가')
  await vi.waitFor(() =>
    expect(saved).toHaveBeenCalledWith({ added_count: 1, skipped_count: 0, withdrawn: [] }),
  )
  expect(made()).toMatchObject([
    [{ name: '김외부인', member_id: null }],
    [{ name: '한빛 시범단' }],
    [{ division_id: 'team' }],
  ])
})

it('creates a team exactly once if its name is corrected after a lost response', async () => {
  const { outdated, made } = await open()
  await vi.waitFor(() => document.querySelector<HTMLElement>('[role=radio][value=existing]')!.click())
  await chooseTeam()
  await press('등록된 참가자로 새 팀 만들기')
  await vi.waitFor(() => expect(field('팀명')).toBeTruthy())
  await fill('팀명', '한빛')
  await press('한하은 참가자 선택')
  server.world.faults.push({ route: `${PATH}/teams/`, lost: true }, { route: `${PATH}/teams/`, status: 503 })
  await press('팀 등록')
  await says('다시 눌러도 한 번만 처리됩니다.')
  expect(field('팀명').disabled).toBe(true)
  await press('팀 등록')
  await says('이번에도 처리 결과를 확인하지 못했습니다.')
  await fill('팀명', '한빛 시범단')
  await press('팀 등록')
  await vi.waitFor(() => expect(made()[1]).toMatchObject([{ name: '한빛 시범단' }]))
  await says('한빛 시범단')
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => expect(outdated).toHaveBeenCalled())
})

it('recognises a guest from an earlier attempt that was abandoned', async () => {
  const invite = async (phone: string) => {
    const opened = await open()
    await vi.waitFor(() => document.querySelector<HTMLElement>('[role=radio][value=external]')!.click())
    await fill('참가자 이름', '김외부')
    await fill('연락처', phone)
    await press('참가자 추가')
    return opened
  }
  server.world.faults.push({
    route: `${PATH}/entries/`,
    status: 400,
    body: { detail: '잠시 중단되었습니다.' },
  })
  const { wrapper, made } = await invite('010-1234-5678')
  await says('잠시 중단되었습니다.')
  wrapper.unmount()
  const { saved } = await invite('01012345678')
  await vi.waitFor(() =>
    expect(saved).toHaveBeenCalledWith({ added_count: 1, skipped_count: 0, withdrawn: [] }),
  )
  const [people, , entries] = made()
  expect([people!.length, entries!.length]).toEqual([1, 1])
  await invite('01012345678')
  await says('이미 같은 부문에 등록된 참가자입니다.')
  server.world.rows(events, 'A1').get(1).divisions = []
  await press('참가자 추가')
  await says('참가 부문을 선택해 주세요.')
})

it('preselects the member it was opened for, and skips existing participants', async () => {
  const { saved, made } = await open('30')
  await vi.waitFor(() => expect(button('참가자 추가').disabled).toBe(false))
  await press('참가자 추가')
  await vi.waitFor(() => expect(saved).toHaveBeenCalledTimes(1))
  const [people, , entries] = made()
  expect(people).toEqual([])
  expect(entries!.length + saved.mock.calls[0]![0].skipped_count).toBe(1)
})
