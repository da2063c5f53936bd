import { mount } from '@vue/test-utils'
import { defineComponent, ref } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { settled, useLocalServer } from '../../../tests/localServer'
import { usePointCharge, type PointProvider } from './usePointCharge'

const server = useLocalServer()
const CHARGE = 'GET /notification/charge-url/'
const BLOCKED = '팝업이 차단되었습니다. 팝업을 허용한 후 다시 눌러 주세요.'
afterEach(() => void delete window.desktopBridge)

function standInForWindow() {
  const popup = {
    closed: false,
    opener: window,
    location: { replace: vi.fn() },
    focus: vi.fn(),
    close: vi.fn(),
  }
  popup.close.mockImplementation(() => (popup.closed = true))
  return { popup, opening: vi.spyOn(window, 'open').mockReturnValue(popup as unknown as Window) }
}

async function begin(provider: PointProvider = 'popbill') {
  await server.signIn()
  const center = ref('A1')
  const onReturn = vi.fn()
  let charge!: ReturnType<typeof usePointCharge>
  const host = defineComponent({
    setup: () => {
      charge = usePointCharge({ centerCode: center, provider, onReturn })
      return () => null
    },
  })
  const { unmount } = mount(host)
  return { charge, center, onReturn, unmount }
}
const comeBack = async () => {
  window.dispatchEvent(new Event('focus'))
  await settled()
}

test.each([
  ['popbill', 'https://popbill.invalid/point/?center=A1'],
  ['payssam', 'https://payssam.invalid/point/?center=A1'],
] as const)(
  'opens the page of %s, and reports every return until it is closed',
  async (provider, address) => {
    const { popup, opening } = standInForWindow()
    const { charge, onReturn } = await begin(provider)
    void charge.open()
    expect(opening).toHaveBeenCalledWith('about:blank', '_blank', 'popup,width=780,height=720')
    expect([popup.opener, charge.opening.value]).toEqual([null, true])
    void charge.open()
    await settled()
    expect(popup.location.replace).toHaveBeenCalledExactlyOnceWith(address)

    await comeBack()
    expect(onReturn).toHaveBeenCalledOnce()
    await charge.open()
    expect(popup.focus).toHaveBeenCalledOnce()
    popup.closed = true
    await vi.waitFor(() => expect(onReturn).toHaveBeenCalledTimes(2), 2000)
    await comeBack()
    expect(onReturn).toHaveBeenCalledTimes(2)
    expect(opening).toHaveBeenCalledOnce()
  },
)

test.each([
  [{ url: 'http://popbill.invalid/' }, 200, '팝빌 충전 창을 열지 못했습니다. 다시 시도해 주세요.'],
  [
    { url: 'https://popbill.invalid@elsewhere.invalid/' },
    200,
    '팝빌 충전 창을 열지 못했습니다. 다시 시도해 주세요.',
  ],
  [{ detail: '팝빌 점검 중입니다.' }, 400, '팝빌 점검 중입니다.'],
])('closes the empty window when the server answers %o', async (body, status, text) => {
  const { popup } = standInForWindow()
  const { charge } = await begin()
  server.world.faults = [{ route: CHARGE, status, body }]
  await charge.open()
  expect(charge.error.value).toBe(text)
  expect(popup.close).toHaveBeenCalledOnce()
  expect(popup.location.replace).not.toHaveBeenCalled()
})

test('reports a blocked window, and requests no address', async () => {
  const { opening } = standInForWindow()
  const { charge } = await begin()
  opening.mockReturnValueOnce(null)
  await charge.open()
  expect(charge.error.value).toBe(BLOCKED)
  opening.mockImplementationOnce(() => {
    throw new Error('refused')
  })
  await charge.open()
  expect(charge.error.value).toBe('충전 창을 열지 못했습니다. 팝업 설정을 확인해 주세요.')
})

test.each(['the user', 'another centre'])('an empty window closed by %s ends quietly', async (whom) => {
  const { popup } = standInForWindow()
  const { charge, center, onReturn } = await begin()
  const answer = server.hold(CHARGE)
  void charge.open()
  await answer.asked
  if (whom === 'the user') popup.closed = true
  else center.value = 'B2'
  expect(popup.closed).toBe(true)
  answer.release()
  await settled()
  await comeBack()
  expect([charge.error.value, charge.opening.value]).toEqual(['', false])
  expect(popup.location.replace).not.toHaveBeenCalled()
  expect(onReturn).not.toHaveBeenCalled()
})

test('the desktop application opens the page in the browser of the system', async () => {
  const { opening } = standInForWindow()
  const openExternal = vi.fn(async () => true as const)
  window.desktopBridge = { isDesktop: true, isDesktopShell: true, openExternal } as never
  const { charge, onReturn } = await begin()
  await charge.open()
  expect(openExternal).toHaveBeenCalledExactlyOnceWith('https://popbill.invalid/point/?center=A1')
  expect(opening).not.toHaveBeenCalled()
  await comeBack()
  await comeBack()
  expect(onReturn).toHaveBeenCalledOnce()
})
