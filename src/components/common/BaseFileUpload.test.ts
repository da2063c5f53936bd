import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import UFileUpload from '@nuxt/ui/components/FileUpload.vue'
import ui from '@nuxt/ui/vue-plugin'
import BaseFileUpload from './BaseFileUpload.vue'

const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
const open = (props: object) =>
  mount(BaseFileUpload, { props, attachTo: document.body, global: { plugins: [router, ui] } })

it('emits the chosen file and its removal', async () => {
  const file = new File(['x'], '신청서.pdf')
  const wrapper = open({ modelValue: file })
  await wrapper.get('[aria-label*="신청서.pdf"]').trigger('click')
  expect([wrapper.emitted('update:modelValue'), wrapper.emitted('select')]).toEqual([[[null]], undefined])
  await wrapper.setProps({ clearable: false })
  expect(wrapper.find('[aria-label*="신청서.pdf"]').exists()).toBe(false)
  wrapper.unmount()
})

it('emits a dropped file of any type, so that the parent can refuse it', () => {
  const wrapper = open({ accept: '.xlsx' })
  const file = new File(['x'], '명단.csv')
  wrapper.getComponent(UFileUpload).vm.$emit('reject', [file])
  expect(wrapper.emitted('update:modelValue')).toEqual([[file]])
  wrapper.unmount()
})

it('opens the file chooser unless it is disabled', async () => {
  const wrapper = open({ disabled: true })
  const choose = vi.spyOn(HTMLInputElement.prototype, 'click')
  wrapper.vm.openPicker()
  expect(choose).not.toHaveBeenCalled()
  await wrapper.setProps({ disabled: false })
  wrapper.vm.openPicker()
  expect(choose).toHaveBeenCalledOnce()
  wrapper.unmount()
})

it('links to the stored file only when its address is safe', () => {
  const link = (existingFileUrl: string) => {
    const wrapper = open({ existingFileName: '기록.pdf', existingFileUrl })
    const found = wrapper.find('a')
    expect(wrapper.text()).toContain('기록.pdf')
    wrapper.unmount()
    return found.exists() && found.attributes()
  }
  expect(link('https://files.example/1')).toMatchObject({ target: '_blank', rel: 'noopener noreferrer' })
  expect(link('javascript:alert(1)')).toBe(false)
})
