import { defineComponent, h, type Component } from 'vue'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import AsyncModal from './AsyncModal.vue'

const dialogs = new Map<string, Component>()

/**
 * Replaces the import of a dialog: the dialog keeps its type, but its code loads when it is first opened. The dialog must open by
 * `modelValue` and pass `$attrs` on to its frame. `chunkName` is the name of its file; `title` is shown while it loads.
 */
export function dialogOnDemand<Dialog extends Component>(
  chunkName: string,
  title: string,
  loader: () => Promise<{ default: Dialog }>,
): Dialog {
  // Reuse the component: this function runs again at each visit of a page. The source text of the import identifies the dialog.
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
