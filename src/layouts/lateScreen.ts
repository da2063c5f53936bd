import { defineComponent, h, type Component } from 'vue'
import AsyncContent from '@/components/common/AsyncContent.vue'

type Load = () => Promise<{ default: Component }>

/** Wraps a screen whose code loads after the layout has been drawn. */
export function lateScreen(load: Load, chunkName: string): Component {
  let screen: Component | undefined
  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs }) {
      const ready = screen
      return () => (ready ? h(ready, attrs) : h(AsyncContent, { ...attrs, loader, chunkName }))
    },
  })

  async function loader() {
    const file = await load()
    screen = file.default
    return file
  }
}
