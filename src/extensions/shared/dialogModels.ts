import type { Ref } from 'vue'

/** Binds several dialogs to one ref that names the open one: `v-bind="models('name')"`. */
export const dialogModels =
  <Name>(dialog: Ref<Name | undefined>) =>
  (name: Name) => ({
    modelValue: dialog.value === name,
    'onUpdate:modelValue': (isOpen: boolean) => (dialog.value = isOpen ? name : undefined),
  })
