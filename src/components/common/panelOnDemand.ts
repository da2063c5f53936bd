import { defineComponent, getCurrentInstance, h, nextTick, ref, shallowRef, watch, type Component } from 'vue'
import { Slot } from 'reka-ui'
import { loadScreenComponent, type ScreenLoader } from '@/core/navigation/screenLoader'
import { useNotifications } from '@/core/overlay/notifications'

const MENU_KEYS = ['Enter', ' ', 'ArrowDown']
const panels = new Set<() => Promise<unknown>>()

/** Loads the code of all menus and popovers. Called once the first screen is drawn, so that the first press finds it ready. */
export const fetchPanels = () => Promise.allSettled([...panels].map((load) => load()))

/** Makes `fetchPanels` load this component, too. For components that are shown only inside a menu or popover. */
export const fetchWithPanels = (loader: ScreenLoader, chunkName: string) =>
  void panels.add(() => loadScreenComponent(loader, chunkName))

/**
 * Replaces the import of a menu or popover: its code, and the code that positions it, loads when it first opens. It opens by
 * `open` or by the button in its slot, which gets the matching ARIA attributes. `chunkName` is the name of its file.
 */
export function panelOnDemand<Panel extends Component>(
  chunkName: string,
  loader: () => Promise<{ default: Panel }>,
  popup: 'menu' | 'dialog' = 'menu',
): Panel {
  const load = () => loadScreenComponent(loader, chunkName)
  panels.add(load)

  return defineComponent({
    inheritAttrs: false,
    props: { open: { type: Boolean, default: undefined } },
    emits: ['update:open'],
    setup(props, { attrs, slots, emit }) {
      const notifications = useNotifications()
      const instance = getCurrentInstance()!
      const panel = shallowRef<Component>()
      const isOpen = ref(false)
      const trigger = { 'aria-haspopup': popup, 'aria-expanded': false, 'data-state': 'closed' }
      watch(
        () => props.open,
        (open) => open && void use(),
        { immediate: true },
      )

      return () =>
        panel.value
          ? h(panel.value, { ...attrs, open: props.open ?? isOpen.value, 'onUpdate:open': show }, slots)
          : slots.default &&
            h(Slot, { ...trigger, class: attrs.class, onClick: press, onKeydown: pressKey }, () =>
              slots.default!({ open: false }),
            )

      function show(open: boolean) {
        isOpen.value = open
        emit('update:open', open)
      }

      function pressKey(event: KeyboardEvent) {
        if (popup === 'menu' && MENU_KEYS.includes(event.key)) void press(event)
      }

      async function press(event: Event) {
        if (event.defaultPrevented) return
        event.preventDefault()
        await use()
        show(!!panel.value)
      }

      async function use() {
        const loaded = await load().catch(() => undefined)
        if (!loaded) {
          notifications.error('메뉴를 불러오지 못했습니다. 연결 상태를 확인하고 다시 시도해 주세요.')
          return show(false)
        }
        if (panel.value) return
        // The panel replaces the pressed button by one of its own: move the focus there.
        const button: HTMLElement | undefined = instance.proxy?.$el
        const hasFocus = button?.contains(document.activeElement)
        const buttons = button?.parentElement?.children
        const place = [...(buttons ?? [])].indexOf(button!)
        panel.value = loaded
        await nextTick()
        if (hasFocus) (buttons?.[place] as HTMLElement | undefined)?.focus({ preventScroll: true })
      }
    },
  }) as unknown as Panel
}
