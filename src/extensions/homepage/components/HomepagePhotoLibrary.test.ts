import { reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { homepages } from '../../../../local-server/tables/homepage'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, chooseFiles, fill, press, says } from '../../../../tests/page'
import { picture, usePictureDrawing } from '../../../../tests/pictures'
import type { HomepageId } from '../records'
import { useHomepageStore } from '../store'
import HomepageImagePicker from './HomepageImagePicker.vue'

const server = useLocalServer()
usePictureDrawing()
const stored = () => server.world.rows(homepages, 'A1').rows[0]!
const picker = () => document.querySelector<HTMLInputElement>('input[type=file]')!

async function open(modelValue: HomepageId | null = null) {
  await server.signIn()
  await useHomepageStore().load('A1')
  const field = reactive({
    modelValue,
    'onUpdate:modelValue': (id: HomepageId | null) => (field.modelValue = id),
  })
  await mountApp(HomepageImagePicker, field, '/center/A1/extensions/homepage')
  await press('사진 선택')
  await says('사진 보관함 6 / 20장')
  return field
}
const choose = (file: File) => chooseFiles([file])

it('chooses the uploaded photo, and doesn’t upload it twice after a retry', async () => {
  const field = await open()
  choose(new File(['글'], '글.txt', { type: 'text/plain' }))
  await says('JPG, PNG, WebP 사진을 선택해 주세요.')
  await fill('새 사진 설명', '새 매트')
  server.world.faults.push({ route: 'POST /homepage/assets/', lost: true })
  choose(picture('jpeg', 4000, 3000, '매트.jpg'))
  await says('처리하지 못했습니다. 잠시 후 다시 시도해 주세요.')
  await press('다시 시도')
  await vi.waitFor(() => expect(field.modelValue).toBe(7))
  expect(stored().assets.slice(6)).toMatchObject([{ alt: '새 매트' }])
})

it('refuses photos beyond the limit, which the server may change', async () => {
  await open()
  const { assets } = stored()
  for (let id = 7; id <= 20; id++) assets.push({ ...assets[0]!, id })
  choose(picture('png', 9, 9))
  await says('사진을 더 추가할 수 없습니다.')
  await settled()
  server.world.faults.push({
    route: 'POST /homepage/assets/',
    status: 400,
    body: { detail: '사진을 더 추가할 수 없습니다.', photo_limit: 6 },
  })
  choose(picture('png', 9, 9))
  await says('사진 보관함 6 / 6장')
  await says('추가할 수 있는 사진이 없습니다. 기존 사진은 계속 선택할 수 있습니다.')
  expect(picker().disabled).toBe(true)
})

it('deletes an unused photo, and clears the field if it was chosen there', async () => {
  stored().assets.push({ id: 9, url: 'homepage-9', alt: '남는 사진' })
  await server.signIn()
  await useHomepageStore().load('A1')
  const field = reactive({
    modelValue: 9 as HomepageId | null,
    'onUpdate:modelValue': (id: HomepageId | null) => (field.modelValue = id),
  })
  await mountApp(HomepageImagePicker, field, '/center/A1/extensions/homepage')
  await press('사진 선택')
  const remove = async (name: string) => {
    await press('사진 삭제', button(`${name} 선택`).parentElement!)
    await press('삭제')
    await settled()
  }
  await remove('햇살이 드는 도장')
  await says('사용 중인 사진입니다.')
  server.world.faults.push({ route: 'DELETE /homepage/assets/{id}/', lost: true })
  await remove('남는 사진')
  await vi.waitFor(() => expect(field.modelValue).toBeNull())
  expect(stored().assets).toHaveLength(6)
})
