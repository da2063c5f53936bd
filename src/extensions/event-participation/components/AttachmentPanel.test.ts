import { defineComponent, h, shallowRef } from 'vue'
import { beforeAll, expect, it, vi } from 'vitest'
import { eventAttachments, events } from '../../../../local-server/tables/events'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { buttons, chooseFiles, field, fill, press, says } from '../../../../tests/page'
import { eventParticipationApi as api } from '../api'
import AttachmentPanel from './AttachmentPanel.vue'

const ADD = 'POST /event-participation/events/{id}/attachments/'
const server = useLocalServer()
beforeAll(fetchPanels)
const names = () =>
  server.world
    .rows(eventAttachments, 'A1')
    .rows.filter(({ event }) => event === 1)
    .map(({ name }) => name)

async function open(driveReady = true) {
  await server.signIn()
  const event = shallowRef(await api.event('A1', 1))
  const read = async () => (event.value = await api.event('A1', 1))
  const Page = defineComponent(
    () => () =>
      h(AttachmentPanel, {
        code: 'A1',
        eventId: 1,
        revision: event.value.revision,
        items: event.value.attachments,
        editable: true,
        driveReady,
        imageReady: false,
        renew: read,
      }),
  )
  await mountApp(Page, {}, '/center/A1/extensions/event-participation/1')
  await press('자료 추가')
}

async function chooseFile(content: BlobPart) {
  chooseFiles([new File([content], '사진.png', { type: 'image/png' })])
  await settled()
}

it('rejects a file that is too large', async () => {
  await open()
  await chooseFile(new Uint8Array(10 * 1024 * 1024 + 1))
  await press('자료 등록')
  await says('10MB 이하의 파일을 선택해 주세요.')
})

it('saves a file exactly once, even if the response is lost and a colleague changes the event', async () => {
  await open()
  await chooseFile('그림')
  await fill('자료 링크', 'https://example.com/film')
  server.world.rows(events, 'A1').get(1).revision++
  await press('자료 등록')
  await says('다른 곳에서 내용이 변경되었습니다.')
  await settled()
  server.world.faults.push({ route: ADD, lost: true })
  await press('자료 등록')
  await says('이미 처리됐다면 중복 저장하지 않습니다.')
  expect(field('자료 이름').disabled).toBe(true)
  await press('같은 요청 다시 시도')
  await vi.waitFor(() => expect(buttons('내려받기')).toHaveLength(2))
  expect(names()).toEqual(['대회 요강', '경기장 안내.pdf', '사진.png'])
  expect(field('자료 링크').value).toBe('https://example.com/film')
})

it('accepts only links if the centre has no file storage, and removes one after a confirmation', async () => {
  await open(false)
  await says('센터의 구글 드라이브를 연결하면 파일도 첨부할 수 있습니다.')
  await fill('자료 이름', '영상')
  await fill('자료 링크', 'javascript:alert(1)')
  await press('자료 등록')
  await says('링크나 파일을 등록해 주세요.')
  await fill('자료 링크', 'https://example.com/film')
  const reading = server.hold('GET /event-participation/events/{id}/')
  await press('자료 등록')
  await reading.asked
  // The next link is entered before the event has reloaded.
  await fill('자료 이름', '대진표')
  await fill('자료 링크', 'https://example.com/draw')
  await press('자료 등록')
  reading.release()
  await vi.waitFor(() => expect(names().slice(-2)).toEqual(['영상', '대진표']))
  await vi.waitFor(() => expect(buttons('삭제')).toHaveLength(4))
  await press('삭제')
  await says('‘대진표’ 자료를 삭제할까요?')
  server.world.rows(events, 'A1').get(1).revision++
  await press('삭제')
  await says('다른 곳에서 내용이 변경되었습니다.')
  await settled()
  await press('삭제')
  await vi.waitFor(() => expect(names()).not.toContain('대진표'))
})
