import { defineComponent, h, type Component } from 'vue'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import AsyncModal from './AsyncModal.vue'

const dialogs = new Map<string, Component>()

/**
 * Stands in place of a dialog's import: the dialog keeps its type, but its code comes when it is first opened. For dialogs that
 * open by `modelValue` and hand `$attrs` to their frame. The name is that of the file, the title stands above a wait.
 */
export function dialogOnDemand<Dialog extends Component>(
  chunkName: string,
  title: string,
  loader: () => Promise<{ default: Dialog }>,
): Dialog {
  // The set-up of a page runs at every visit; the dialog, and what is known of its file, stays. Its import tells it from all others.
  const known = dialogs.get(String(loader))
  if (known) return known as Dialog
  const dialog = defineComponent({
    inheritAttrs: false,
    props: { modelValue: Boolean },
    setup(props, { attrs }) {
      let wasOpened = false
      return () => {
        wasOpened ||= props.modelValue
        return (
          wasOpened &&
          h(AsyncModal, { title: applyCurrentMemberTitle(title), ...attrs, ...props, loader, chunkName })
        )
      }
    },
  }) as unknown as Dialog
  dialogs.set(String(loader), dialog)
  return dialog
}
