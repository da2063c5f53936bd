import palette from 'tailwindcss/colors'
import type { Plugin } from 'vite'

const SHADES = [50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950] as const
const COLORS = 'virtual:kit-colors.css'
const VARIANTS = 'virtual:kit-variants'

const ICON = `<script>
import { AppIcon } from '@/core/icons'
export default AppIcon
</script>`

/**
 * The kit's start-up brings every icon, a manager for the page's head and the whole palette in front of the first page, only
 * to write one style sheet. Here the sheet is written with the bundle, and `core/icons.ts` fetches the icons beside the page
 * and draws them: the kit's own component can also ask an outside service for them, which nothing here may.
 */
export function leanKit(colors: Record<string, string>): Plugin {
  return {
    name: 'lean kit',
    enforce: 'pre',
    resolveId(id) {
      if (id === COLORS) return `\0${COLORS}`
      if (id === VARIANTS) return this.resolve('@nuxt/ui/runtime/utils/tv.js?kit')
    },
    load(id) {
      if (id === `\0${COLORS}`) return colorSheet(colors)
      if (id.endsWith('/@nuxt/ui/dist/runtime/vue/components/Icon.vue')) return ICON
      if (id.endsWith('/@nuxt/ui/dist/runtime/utils/tv.js')) return `export { tv } from '@/theme/variants'`
      // The kit's own texts are there for applications without a language.
      if (/@nuxt\/ui\/dist\/runtime\/locale\/en\.js(?:\?|$)/.test(id))
        return `export { default } from './ko.js'`
      const [, plugin] =
        /@nuxt\/ui\/dist\/runtime\/(?:vue\/)?plugins\/(icons|head|colors)\.\w+(?:\?|$)/.exec(id) ?? []
      if (!plugin) return null
      return `${plugin === 'colors' ? `import '${COLORS}'\n` : ''}export default { install() {} }`
    },
    transform(code, id) {
      const change = Object.entries(CHANGES).find(([file]) => id.endsWith(`/dist/${file}`))
      return change && change[1].reduce((text, [from, to]) => text.replace(from, to), code)
    },
  }
}

const CHANGES: Record<string, [string | RegExp, string][]> = {
  // Notices come beside the page, not before it: whoever shows them puts the toaster into the page.
  'runtime/components/App.vue': [
    ['import UToaster from "./Toaster.vue";', ''],
    [/<UToaster [\s\S]*?<\/UToaster>\s*<slot v-else \/>/, '<slot />'],
  ],
  // Most buttons lead nowhere and look like others: neither is worked out anew for each of them.
  'runtime/components/Button.vue': [
    // The skin marks the one main action: a button that isn't filled is grey, unless it names a colour.
    [
      'color: props.color,',
      'color: props.color ?? (["outline", "ghost"].includes(props.variant) ? "neutral" : undefined),',
    ],
    [
      'pickLinkProps(props)',
      'props.to ?? props.href ? pickLinkProps(props) : { as: props.as, active: props.active }',
    ],
    [
      /tv\((\{\s*extend: theme,[\s\S]*?\|\| \{\}\)\s*\})\)\(/,
      'lookOf([props.activeClass, props.inactiveClass], () => tv($1))(',
    ],
    [
      'import theme from "#build/ui/button";',
      `import theme from "#build/ui/button";
const looks = new Map();
function lookOf(classes, make) {
  const name = classes.join();
  return looks.get(name) ?? looks.set(name, make()).get(name);
}`,
    ],
  ],
  // Tabs would be drawn a second time as soon as they stand, only because a group without any can't take the focus.
  'RovingFocus/RovingFocusGroup.js': [
    ['const focusableItemsCount = ref(0);', 'let items = 0; const isEmpty = ref(false);'],
    ['focusableItemsCount.value === 0', 'isEmpty.value'],
    ['focusableItemsCount.value++', 'isEmpty.value = !++items'],
    ['focusableItemsCount.value--', 'isEmpty.value = !--items'],
  ],
  // What is closed within the moment in which it opens would stay in the list of open panels, and keep its whole page in memory.
  'FocusScope/FocusScope.js': [
    [
      /(const container = currentElement\.value;\s*)(await nextTick\(\);\s*)if \(!container\) return;\s*if \(props/,
      'let isGone = false; cleanupFn(() => { isGone = true; }); $1$2if (!container || isGone) return; if (props',
    ],
  ],
  // A closed select would draw all its options out of sight, only for a label that the kit finds by itself: half of a form's time.
  'Select/SelectContent.js': [['fragment.value = new DocumentFragment();', '']],
  // Queries are plain texts: comparing anything with anything takes a library.
  'runtime/vue/overrides/vue-router/Link.vue': [
    ['import { isEqual } from "ohash/utils";', ''],
    [
      'import { isPartiallyEqual } from "../../../utils/link";',
      `const isPartiallyEqual = (part, whole) =>
  Object.keys(part).every((name) => String(part[name]) === String(whole[name]));
const isEqual = (one, other) => isPartiallyEqual(one, other) && isPartiallyEqual(other, one);`,
    ],
  ],
  'runtime/components/SelectMenu.vue': [
    // As a mere button with a label, a searchable select would keep its choice from those who listen to the page.
    ['<ComboboxTrigger', '<ComboboxTrigger\n        role="combobox"'],
    // A phone's keyboard would come over the choices, also where nobody needs to type.
    ['variant: "none", fixed', 'autofocus: !matchMedia("(pointer: coarse)").matches, variant: "none", fixed'],
  ],
  // Every reading of a property would write its name in two ways anew, dozens of times for each button.
  'runtime/composables/useComponentProps.js': [
    [/function (camelCase|kebabCase)\(str\) \{\s*return (.*);\s*\}/g, 'const $1 = remembered((str) => $2);'],
    [
      'export { provideThemeContext };',
      `export { provideThemeContext };
function remembered(spell) {
  const known = new Map();
  return (name) => known.get(name) ?? known.set(name, spell(name)).get(name);
}`,
    ],
    // The same as without them, but asked for each name of each button.
    [/\s*has: [^\n]*\n\s*ownKeys: [^\n]*\n\s*getOwnPropertyDescriptor: [^\n]*\n/, '\n'],
  ],
}

/** As the kit itself writes it for colours that stay what they are. */
function colorSheet(colors: Record<string, string>) {
  const named = Object.keys(colors).filter((name) => name !== 'neutral')
  const shades = Object.entries(colors).flatMap(([name, hue]) =>
    SHADES.map((shade) => {
      const value = (palette as unknown as Record<string, Record<number, string>>)[hue]![shade]
      return `--ui-color-${name}-${shade}: var(--color-${hue}-${shade}, ${value});`
    }),
  )
  const at = (shade: number) => named.map((name) => `--ui-${name}: var(--ui-color-${name}-${shade});`)
  return `@layer theme {
    :root, :host { ${shades.join(' ')} }
    :root, :host, .light { ${at(500).join(' ')} }
    .dark { ${at(400).join(' ')} }
  }`
}

/** The HTTP client can send in three ways. A browser takes the first that works and never the last: only tests do. */
export const leanClient: Plugin = {
  name: 'lean client',
  apply: 'build',
  load: (id) =>
    id.endsWith('/axios/lib/adapters/fetch.js')
      ? 'export const getFetch = () => null; export const isFetchAdapter = () => false'
      : null,
}
