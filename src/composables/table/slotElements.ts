import { Comment, Fragment, Text, type VNode } from 'vue'

const CONTROLS = ['button', 'a', 'input', 'select', 'summary']

const isHidden = ({ props }: VNode) =>
  Boolean(props?.hidden) ||
  String(props?.class ?? '')
    .split(/\s+/)
    .includes('hidden')

/** Returns the elements that a slot draws, without comments, bare text and hidden elements. */
function visibleElements(nodes: unknown): VNode[] {
  return [nodes].flat().flatMap((node) => {
    const vnode = node as VNode | null
    if (!vnode || typeof vnode !== 'object' || vnode.type === Comment || vnode.type === Text) return []
    if (vnode.type === Fragment) return visibleElements(vnode.children)
    return isHidden(vnode) ? [] : [vnode]
  })
}

/** Whether a slot draws anything that can be pressed or filled in. */
export function hasControl(nodes: unknown): boolean {
  return visibleElements(nodes).some(
    ({ type, props, children }) =>
      typeof type !== 'string' ||
      CONTROLS.includes(type) ||
      Boolean(props?.onClick) ||
      (Array.isArray(children) && hasControl(children)),
  )
}
