import { h, type Component, type FunctionalComponent } from 'vue'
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
  const OnDemand: FunctionalComponent = (given) =>
    h(AsyncModal, { modelValue: false, title, ...given, loader, chunkName })
  OnDemand.inheritAttrs = false
  return OnDemand as unknown as Dialog
}
