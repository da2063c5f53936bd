import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import BaseImageUpload from './BaseImageUpload.vue'
import ProfilePhotoEditModal from './ProfilePhotoEditModal.vue'

async function open(props: object) {
  const events: unknown[] = []
  const { wrapper } = await mountApp(BaseImageUpload, {
    ...props,
    onSelect: (file: File | null) => events.push(file?.name ?? null),
    onClearPhoto: () => events.push('clear-photo'),
  })
  const drop = async (name: string, type: string) => {
    const files = [new File(['x'], name, { type })]
    await wrapper.get('button').trigger('drop', { dataTransfer: { files } })
  }
  return {
    wrapper,
    events,
    drop,
    press: (name: string) => wrapper.get(`[aria-label="${name}"]`).trigger('click'),
  }
}

it('removes the chosen file first, then the stored photo', async () => {
  const { wrapper, events, drop, press } = await open({ photoUrl: 'https://photos.example/1.jpg' })
  await drop('새 사진.png', 'image/png')
  const editor = wrapper.getComponent(ProfilePhotoEditModal)
  editor.vm.$emit('apply', editor.props('file'))
  await flushPromises()
  await press('새 사진.png 제거')
  await press('기존 사진 제거')
  expect(events).toEqual(['새 사진.png', null, 'clear-photo'])
})

it('keeps the photo when something other than a file is dropped', async () => {
  const { wrapper, events } = await open({ photoUrl: 'https://photos.example/1.jpg' })
  await wrapper.get('button').trigger('drop', { dataTransfer: { files: [] } })
  expect(events).toEqual([])
})

it('refuses a photo that the editor cannot read', async () => {
  const { wrapper, events, drop } = await open({})
  await drop('사진.heic', 'image/heic')
  expect(wrapper.text()).toContain('JPG로 변환한 뒤 올려 주세요.')
  expect([events, document.querySelector('[role="dialog"]')]).toEqual([[], null])
})
