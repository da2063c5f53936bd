import type { Ref } from 'vue'

/** For a screen with several dialogs, one of them open at a time: what each is bound to, by its name. */
export const dialogModels =
  <Name>(dialog: Ref<Name | undefined>) =>
  (name: Name) => ({
    modelValue: dialog.value === name,
    'onUpdate:modelValue': (isOpen: boolean) => (dialog.value = isOpen ? name : undefined),
  })
