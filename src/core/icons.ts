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
 * They come with the bundle, in a file of their own that loads beside the first page instead of before it. Many buttons show
 * nothing but an icon: a file that could not be fetched is asked for until it comes, less and less often.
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

/** What `UIcon` draws, by itself and inside the kit. */
export const AppIcon: FunctionalComponent<{ name: string | Component }> = ({ name }, { attrs }) =>
  typeof name === 'string' ? drawIcon(name, attrs) : h(name, attrs)
AppIcon.props = ['name']
// Vue would draw each icon twice to add them.
AppIcon.inheritAttrs = false

/**
 * An icon that has not arrived yet keeps its place free. Rows of lists, of which there are many, put this into their own
 * drawing (`<component :is>`) and save a component for each icon.
 */
export function drawIcon(name: string, attrs: Record<string, unknown> = {}) {
  const { width = 24, height = 24, body = '' } = icons.value[name.replace(/^(i-lucide-|lucide:)/, '')] ?? {}
  const size = { width: '1em', height: '1em', viewBox: `0 0 ${width} ${height}` }
  // One with a name of its own says something.
  const role = attrs['aria-label'] ? { role: 'img' } : { 'aria-hidden': true }
  return h('svg', { ...size, ...role, ...attrs }, shapesOf(body).map(draw))
}

interface Shape {
  tag: string
  attributes: Record<string, string>
  children: Shape[]
}
const shapes = new Map<string, Shape[]>()

/** A list shows a hundred icons: the browser reads the text of each kind once. */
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
