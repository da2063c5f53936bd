import { defineComponent, h, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { buttons, chooseFiles, press, says } from '../../../../tests/page'
import { picture, usePictureDrawing } from '../../../../tests/pictures'
import { examBuilderApi as api } from '../api'
import { createQuestion } from '../questions'
import type { ExamImage } from '../records'
import PrivateImagesEditor from './PrivateImagesEditor.vue'

const server = useLocalServer()
usePictureDrawing()
const UPLOAD = 'POST /exam-builder/assets/'

async function edit(...ids: string[]) {
  await server.signIn()
  const owner = reactive({ images: ids.map((id): ExamImage => ({ id, alt: '' })) })
  const Owner = defineComponent(
    () => () =>
      h(PrivateImagesEditor, {
        modelValue: owner.images,
        'onUpdate:modelValue': (images: ExamImage[]) => (owner.images = images),
      }),
  )
  const opened = await mountApp(Owner, {}, '/center/A1')
  await settled()
  return Object.assign(owner, opened)
}
const picker = () => document.querySelector<HTMLInputElement>('input[type=file]')
const choose = (file: File) => chooseFiles([file])

it('adds up to three pictures, and blocks saving during an upload', async () => {
  const owner = await edit('sample', 'second')
  choose(new File(['글'], '글.txt', { type: 'text/plain' }))
  await says('JPG·PNG·WEBP 이미지를 선택해 주세요.')
  const held = server.hold(UPLOAD)
  choose(picture('png', 1200, 900, '표.png'))
  await says('이미지를 올리고 있습니다.')
  await expect(api.saveQuestion('A1', { content: createQuestion() })).rejects.toThrow('업로드가 끝난 뒤')
  await held.release()
  await vi.waitFor(() => expect(owner.images).toHaveLength(3))
  await settled()
  expect(picker()).toBeNull()
  await press('이미지 제외')
  expect(owner.images.map(({ id }) => id)).toEqual(['sample', 'second'])
  expect(picker()).not.toBeNull()
})

it('keeps a file whose upload was stopped, until the list is replaced', async () => {
  const owner = await edit()
  const held = server.hold(UPLOAD)
  choose(picture('png', 1200, 900, '표.png'))
  await says('이미지를 올리고 있습니다.')
  await press('중지')
  await says('이미지 업로드를 중지했습니다. 다시 시도할 수 있습니다.')
  await held.release()
  expect(owner.images).toHaveLength(0)
  await press('다시 시도')
  await vi.waitFor(() => expect(owner.images).toHaveLength(1))

  const second = server.hold(UPLOAD)
  choose(picture('png', 1200, 900, '그림.png'))
  await says('이미지를 올리고 있습니다.')
  owner.images = [{ id: 'sample', alt: '' }]
  await second.release()
  await settled()
  expect(owner.images).toEqual([{ id: 'sample', alt: '' }])
  expect(buttons('다시 시도')).toHaveLength(0)
})
