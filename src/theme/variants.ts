import { tv as build } from 'virtual:kit-variants'

type Choices = Record<string, unknown>
type Look = (choices?: Choices) => unknown

const MOST = 2000
const looks = new WeakMap<object, Map<string, Look>>()
const names = new WeakMap<object, string>()
const texts = new Map<string, string>()
let last = 0

/**
 * Replaces the function with which Nuxt UI calculates the classes of a control. The original does so for
 * every single control and each of its parts, which takes half the time of a page full of buttons. Here
 * controls with the same look share the result.
 */
export function tv({ extend: theme, ...own }: { extend?: object } & Choices): Look {
  if (!theme) return build(own)
  const known = looks.get(theme) ?? new Map<string, Look>()
  looks.set(theme, known)
  const name = nameOf(own)
  return known.get(name) ?? keep(known, name, shared(build({ extend: theme, ...own })))
}

function shared(look: Look): Look {
  const found = new Map<string, unknown>()
  return (choices = {}) => {
    const key = JSON.stringify(choices, refuseFunctions)
    return found.has(key) ? found.get(key) : keep(found, key, look(choices))
  }
}

function keep<Key, Value>(store: Map<Key, Value>, key: Key, value: Value) {
  if (store.size >= MOST) store.clear()
  store.set(key, value)
  return value
}

/**
 * Returns a short name for a style definition; equal definitions have the same name. Names are stored by
 * object, because most definitions contain the same objects.
 */
function nameOf(value: unknown): string {
  if (typeof value !== 'object' || !value) return JSON.stringify(value, refuseFunctions) ?? ''
  const known = names.get(value)
  if (known !== undefined) return known
  const text = Object.entries(value)
    .map(([part, inner]) => `${part}:${nameOf(inner)}`)
    .join()
  const name = texts.get(text) ?? keep(texts, text, `#${++last}`)
  names.set(value, name)
  return name
}

const refuseFunctions = (_key: string, value: unknown) => {
  if (typeof value === 'function') throw new TypeError('Classes that are worked out can not be shared')
  return value
}
