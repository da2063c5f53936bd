import { h, shallowRef, type Component, type FunctionalComponent, type VNode } from 'vue'
import { importFrom } from './navigation/bundleFiles'

interface Icon {
  body: string
  width?: number
  height?: number
}
const icons = shallowRef<Record<string, Icon>>({})

const [RETRY_AFTER, LONGEST_WAIT] = [3_000, 60_000]
const readIcons = () => import('virtual:nuxt-ui-icons')

/**
 * Loads the icons from a file of their own, so that the first page needn't wait for them. Many buttons show
 * nothing but an icon, so a failed load is repeated until it succeeds, at growing intervals.
 */
export async function loadIcons(read = readIcons, wait = RETRY_AFTER): Promise<void> {
  const tryAgain = () => loadIcons(read, Math.min(2 * wait, LONGEST_WAIT))
  const file = await importFrom(read).catch(() => void setTimeout(tryAgain, wait))
  if (!file) return
  const loaded: typeof icons.value = {}
  file.init((name, icon) => (loaded[name.replace('lucide:', '')] = icon))
  addIcons(loaded)
}

export function addIcons(more: Record<string, Icon>) {
  icons.value = { ...icons.value, ...more }
}

/** Draws the icons of `UIcon`, also inside Nuxt UI's own components. */
export const AppIcon: FunctionalComponent<{ name: string | Component }> = ({ name }, { attrs }) =>
  typeof name === 'string' ? drawIcon(name, attrs) : h(name, attrs)
AppIcon.props = ['name']
// With inherited attributes, Vue would draw each icon twice.
AppIcon.inheritAttrs = false

/**
 * Draws an icon; its space is kept free until it has loaded. Long lists call this function in their own
 * templates (`<component :is>`), because a component for each icon would slow them down.
 */
export function drawIcon(name: string, attrs: Record<string, unknown> = {}) {
  const { width = 24, height = 24, body = '' } = icons.value[name.replace(/^(i-lucide-|lucide:)/, '')] ?? {}
  const size = { width: '1em', height: '1em', viewBox: `0 0 ${width} ${height}` }
  // Screen readers read an icon that has a name.
  const role = attrs['aria-label'] ? { role: 'img' } : { 'aria-hidden': true }
  return h('svg', { ...size, ...role, ...attrs }, shapesOf(body).map(draw))
}

interface Shape {
  tag: string
  attributes: Record<string, string>
  children: Shape[]
}
const shapes = new Map<string, Shape[]>()

/** Parses the markup of each icon once: a list may show a hundred of them. */
function shapesOf(body: string) {
  const known = shapes.get(body)
  if (known) return known
  const box = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  box.innerHTML = body
  const read = [...box.children].map(readShape)
  shapes.set(body, read)
  return read
}
const readShape = ({ tagName, attributes, children }: Element): Shape => ({
  tag: tagName,
  attributes: Object.fromEntries([...attributes].map(({ name, value }) => [name, value])),
  children: [...children].map(readShape),
})
const draw = ({ tag, attributes, children }: Shape): VNode => h(tag, attributes, children.map(draw))
