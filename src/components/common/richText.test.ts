import { Editor, EditorContent } from '@tiptap/vue-3'
import { expect, it, onTestFinished, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import RichTextArea from './RichTextArea.vue'
import { richTextExtensions } from './richTextExtensions'
import RichTextLinkEditor from './RichTextLinkEditor.vue'

function edit(content: string) {
  const editor = new Editor({ content, extensions: richTextExtensions(() => '') })
  onTestFinished(() => editor.destroy())
  return editor
}
const LINK = 'target="_blank" rel="noopener noreferrer"'

it.each([
  ['<p>글<img src="x" onerror="alert(1)"></p><script>alert(1)</script>', '<p>글</p>'],
  ['<h1 onclick="x()">제목</h1><h3>소제목</h3>', '<p>제목</p><h3>소제목</h3>'],
  ['<p><a href="javascript:alert(1)">나쁜 링크</a></p>', '<p>나쁜 링크</p>'],
  [
    '<p><a href="https://a.example" rel="opener" target="_self">링크</a></p>',
    `<p><a ${LINK} href="https://a.example">링크</a></p>`,
  ],
  [
    '<p style="text-align: center; color: red"><span style="font-size: 18px"><mark data-color="red">글</mark></span></p>',
    '<p style="text-align: center;"><span style="font-size: 18px;"><mark>글</mark></span></p>',
  ],
])('keeps only what formatted text may hold: %s', (given, kept) => expect(edit(given).getHTML()).toBe(kept))

it.each([
  ['<th>국어</th><td><b>90</b></td><td>85</td>', '<p>국어 <strong>90</strong> 85</p>'],
  ['<td><p>국어</p></td><td><p>90</p></td>', '<p>국어</p><p>90</p>'],
])('keeps the texts of pasted cells apart: %s', async (cells, html) => {
  const { wrapper } = await mountApp(RichTextArea, {
    modelValue: '',
    placeholder: '',
    minHeight: '',
    aria: {},
  })
  const editor = wrapper.getComponent(EditorContent).props('editor')!
  editor.view.pasteHTML(`<table><tr>${cells}</tr></table>`)
  expect(editor.getHTML()).toBe(html)
})

it.each([
  ['example.com/a', `<p><a ${LINK} href="https://example.com/a">글</a></p>`],
  ['MAILTO:a@b.example', `<p><a ${LINK} href="MAILTO:a@b.example">글</a></p>`],
  ['  ', '<p>글</p>'],
])('sets the address of the whole link at the cursor to %j', async (address, html) => {
  const editor = edit('<p><a href="https://old.example">글</a></p>')
  editor.commands.setTextSelection(1)
  const onClose = vi.fn()
  const { wrapper } = await mountApp(RichTextLinkEditor, { editor, onClose })
  const input = wrapper.get<HTMLInputElement>('input')
  expect(input.element.value).toBe('https://old.example')
  await input.setValue(address)
  await input.trigger('keydown', { key: 'Enter', isComposing: true })
  expect(onClose).not.toHaveBeenCalled()
  await input.trigger('keydown', { key: 'Enter' })
  expect(editor.getHTML()).toBe(html)
  expect(onClose).toHaveBeenCalledOnce()
})

it.each(['javascript:alert(1)', '01012345678'])(
  'says that %j is no address and changes nothing',
  async (address) => {
    const editor = edit('<p>글</p>')
    editor.commands.setTextSelection(2)
    const onClose = vi.fn()
    const { wrapper } = await mountApp(RichTextLinkEditor, { editor, onClose })
    await wrapper.get('input').setValue(address)
    await wrapper.get('input').trigger('keydown', { key: 'Enter' })
    expect(wrapper.get('[role="alert"]').text()).toBe('링크 주소를 확인해 주세요.')
    expect(editor.getHTML()).toBe('<p>글</p>')
    expect(onClose).not.toHaveBeenCalled()
  },
)
