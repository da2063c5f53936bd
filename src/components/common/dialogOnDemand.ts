import { defineComponent, h, type Component } from 'vue'
import AsyncModal from './AsyncModal.vue'

/**
 * Stands in place of a dialog's import: the dialog keeps its type, but its code comes when it is first opened. For dialogs that
 * open by `modelValue` and hand `$attrs` to their frame. The name is that of the file, the title stands above a wait.
 */
export function dialogOnDemand<Dialog extends Component>(
  chunkName: string,
  title: string,
  loader: () => Promise<{ default: Dialog }>,
): Dialog {
  return defineComponent({
    inheritAttrs: false,
    props: { modelValue: Boolean },
    setup(props, { attrs }) {
      let wasOpened = false
      return () => {
        wasOpened ||= props.modelValue
        return wasOpened && h(AsyncModal, { title, ...attrs, ...props, loader, chunkName })
      }
    },
  }) as unknown as Dialog
}
