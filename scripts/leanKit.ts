import { createHash } from 'node:crypto'
import palette from 'tailwindcss/colors'
import type { Plugin, Rolldown } from 'vite'

const SHADES = [50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950] as const
const COLORS = 'virtual:kit-colors.css'
const VARIANTS = 'virtual:kit-variants'

/**
 * Removes parts of Nuxt UI ("the kit") that the first page would have to wait for. The kit loads all icons, a manager for the
 * page's head and the whole palette, only to write one style sheet. Here the build writes that sheet, and `core/icons.ts` loads
 * and draws the icons. The kit's own icon component is replaced, because it can request icons from an outside service.
 */
export function leanKit(colors: Record<string, string>): Plugin {
  const found = new Set<Change>()
  let isBuilding = false
  return {
    name: 'lean kit',
    enforce: 'pre',
    // The development server bundles this library beforehand, without the other plugins.
    config: () => ({
      optimizeDeps: {
        rolldownOptions: {
          plugins: [
            { name: bundledName(), transform: { filter: { id: /\/reka-ui\// }, handler: transform } },
          ],
        },
      },
    }),
    configResolved({ command }) {
      isBuilding = command === 'build'
    },
    resolveId(id) {
      if (id === COLORS) return `\0${COLORS}`
      if (id === VARIANTS) return this.resolve('@nuxt/ui/runtime/utils/tv.js?kit')
    },
    load(id) {
      if (id === `\0${COLORS}`) return colorSheet(colors)
    },
    transform,
    buildEnd(error) {
      const isWhole = [...this.getModuleIds()].some((id) => id.endsWith('/src/main.ts'))
      const lost = !error && isWhole && CHANGES.find((change) => !found.has(change))
      if (lost) this.error(`"${lost.brings}" no longer finds ${lost.file}`)
    },
  }

  function transform(this: Rolldown.TransformPluginContext, code: string, id: string) {
    const [, unseen] = /nuxt-ui-templates\/ui\/([\w-]+)\.ts$/.exec(id) ?? []
    if (unseen && /"slots": \{(\s*"\w+": "",?)+\s*\}/.test(code))
      this.error(`"${unseen}" has no look: name it as <U…>, or in vite.config.ts, and start Vite anew`)
    const path = id.replace(/\?v=\w+$/, '')
    const changes = CHANGES.filter(
      ({ file, onlyBuilt }) => path.endsWith(`/${file}`) && (isBuilding || !onlyBuilt),
    )
    for (const change of changes) {
      const { file, brings, replace } = change
      for (const [from, to] of replace) {
        const changed = code.replace(from, to)
        if (changed === code) this.error(`"${brings}" no longer finds its place in ${file}: ${from}`)
        code = changed
      }
      found.add(change)
    }
    return changes.length ? code : null
  }
}

interface Change {
  file: string
  /** Apply the change only to builds, not in development or tests. */
  onlyBuilt?: boolean
  /** The benefit of the change. The build prints it when the change fails. */
  brings: string
  /**
   * Texts to replace in the file. If one isn't found, the build fails, because the replacements only work
   * together.
   */
  replace: [from: string | RegExp, to: string][]
}
const instead = (code: string): Change['replace'] => [[/[\s\S]+/, code]]
const NOTHING = 'export default { install() {} }'
const CHANGES: Change[] = [
  {
    file: '@nuxt/ui/dist/runtime/vue/components/Icon.vue',
    brings: 'No icon is requested from an outside service',
    replace: instead(`<script>\nimport { AppIcon } from '@/core/icons'\nexport default AppIcon\n</script>`),
  },
  {
    file: '@nuxt/ui/dist/runtime/vue/plugins/icons.js',
    brings: 'The first page does not wait for the icons',
    replace: instead(NOTHING),
  },
  {
    file: '@nuxt/ui/dist/runtime/vue/plugins/head.js',
    brings: "The first page loads without the library that manages the page's head",
    replace: instead(NOTHING),
  },
  {
    file: '@nuxt/ui/dist/runtime/vue/stubs/base.js',
    brings: "The first page loads without the hooks that only the kit's dashboard controls use",
    replace: [
      ['import { createHooks } from "hookable";', ''],
      ['createHooks()', '{}'],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/utils/index.js',
    brings:
      'The first page loads without a library for comparing options, which are numbers or plain records',
    replace: [
      ['import { isEqual } from "ohash/utils";', ''],
      ['isEqual(value, currentValue)', 'JSON.stringify(value) === JSON.stringify(currentValue)'],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/plugins/colors.js',
    brings: 'Colours come from the style sheet, so the first page loads without the whole palette',
    replace: instead(`import '${COLORS}'\n${NOTHING}`),
  },
  {
    file: '@nuxt/ui/dist/runtime/utils/tv.js',
    brings: 'Lists and forms appear sooner: controls of the same look share their computed classes',
    replace: instead(`export { tv } from '@/theme/variants'`),
  },
  {
    file: '@nuxt/ui/dist/runtime/locale/en.js',
    brings: "The bundle contains the kit's texts in Korean only",
    replace: instead(`export { default } from './ko.js'`),
  },
  {
    file: '@nuxt/ui/dist/runtime/components/App.vue',
    brings: 'The first page does not wait for the toaster: App.vue loads it afterwards',
    replace: [
      ['import UToaster from "./Toaster.vue";', ''],
      [/<UToaster [\s\S]*?<\/UToaster>\s*<slot v-else \/>/, '<slot />'],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/Button.vue',
    brings:
      "Buttons with the outline or ghost look are grey by default: the centre's colour marks the main action",
    replace: [
      [
        'color: props.color,',
        'color: props.color ?? (["outline", "ghost"].includes(props.variant) ? "neutral" : undefined),',
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/Button.vue',
    brings: 'Lists and forms appear sooner: link properties are computed only for buttons that are links',
    replace: [
      [
        'pickLinkProps(props)',
        'props.to ?? props.href ? pickLinkProps(props) : { as: props.as, active: props.active }',
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/Button.vue',
    brings: 'Lists and forms appear sooner: buttons of the same look share their computed classes',
    replace: [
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
  },
  {
    file: 'reka-ui/dist/RovingFocus/RovingFocusGroup.js',
    brings: 'Tabs are drawn once: counting them no longer draws the group again',
    replace: [
      ['const focusableItemsCount = ref(0);', 'let items = 0; const isEmpty = ref(false);'],
      ['focusableItemsCount.value === 0', 'isEmpty.value'],
      ['focusableItemsCount.value++', 'isEmpty.value = !++items'],
      ['focusableItemsCount.value--', 'isEmpty.value = !--items'],
    ],
  },
  {
    file: 'reka-ui/dist/FocusScope/FocusScope.js',
    brings: 'A dialog that closes while it opens is released from memory, together with its page',
    replace: [
      [
        /(const container = currentElement\.value;\s*)(await nextTick\(\);\s*)if \(!container\) return;\s*if \(props/,
        'let isGone = false; cleanupFn(() => { isGone = true; }); $1$2if (!container || isGone) return; if (props',
      ],
    ],
  },
  {
    file: 'reka-ui/dist/Select/SelectContent.js',
    brings: 'Forms appear in half the time: a closed select does not draw its options',
    replace: [['fragment.value = new DocumentFragment();', '']],
  },
  {
    file: 'reka-ui/dist/DateField/DateFieldRoot.js',
    brings:
      '29 February can be typed with a time: its day is compared with the typed year, not with this one',
    replace: [
      [
        'const allSegmentContent',
        'const dated = computed(() => placeholder.value.set({ year: segmentValues.value.year }));\nconst allSegmentContent',
      ],
      ['dateRef: placeholder.value', 'dateRef: dated.value'],
      [/\splaceholder,/, ' placeholder: dated,'],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/vue/overrides/vue-router/Link.vue',
    brings: 'The first page loads without a library for comparing queries, which are plain texts',
    replace: [
      ['import { isEqual } from "ohash/utils";', ''],
      [
        'import { isPartiallyEqual } from "../../../utils/link";',
        `const isPartiallyEqual = (part, whole) =>
  Object.keys(part).every((name) => String(part[name]) === String(whole[name]));
const isEqual = (one, other) => isPartiallyEqual(one, other) && isPartiallyEqual(other, one);`,
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/SelectMenu.vue',
    brings:
      'Screen readers read the chosen option of a searchable select, because it has the role of a combobox',
    replace: [['<ComboboxTrigger', '<ComboboxTrigger\n        role="combobox"']],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/SelectMenu.vue',
    brings: 'The arrow keys reach the options of a select whose search field is not focused when it opens',
    replace: [
      [
        'if (isOpen.value) {',
        // The list forgets its marked option when its button loses the focus.
        `if (isOpen.value) {
    e.preventDefault();
    const search = focusScopeRef.value?.$el.querySelector("input");
    if (!search) return;
    e.currentTarget.addEventListener("focusout", (left) => left.stopImmediatePropagation(), { capture: true, once: true });
    search.focus();
    search.dispatchEvent(new KeyboardEvent("keydown", e));`,
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/SelectMenu.vue',
    brings: "A phone's keyboard covers the options only after a tap on the search field",
    replace: [
      [
        'variant: "none", fixed',
        'autofocus: !matchMedia("(pointer: coarse)").matches, variant: "none", fixed',
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/components/SelectMenu.vue',
    brings: 'Options stay in sight while a syllable is incomplete, such as "옺" on the way to "오전"',
    replace: [
      [
        'const filteredGroups = computed(() => {',
        'const isSyllableOpen = ref(false);\nconst filteredGroups = computed((shown) => {',
      ],
      [
        /return (filterGroups\([\s\S]*?\n {2}\}\));/,
        'const found = $1;\n  return found.length || !isSyllableOpen.value ? found : shown;',
      ],
      [
        '@change.stop',
        // Not when the syllable ends: a click on one of these options ends it, too.
        '@change.stop @input="isSyllableOpen = $event.isComposing" @keydown.capture="isSyllableOpen &&= $event.isComposing" @keyup="isSyllableOpen &&= $event.isComposing"',
      ],
    ],
  },
  {
    file: 'reka-ui/dist/Listbox/ListboxFilter.js',
    brings:
      'Lists follow a Korean syllable while it is typed: moving the mouse over an option would erase it',
    replace: [
      // When a click on an option ends the syllable, the list must not filter or scroll away from under it.
      ['if (shouldDeferInput.value) return;', 'if (event.target.value === modelValue.value) return;'],
      [
        /modelValue\.value = event\.target\.value;\s*(rootContext\.onCompositionEnd\(\);)\s*rootContext\.highlightFirstItem\(\);/,
        '$1',
      ],
    ],
  },
  {
    file: 'reka-ui/dist/Combobox/ComboboxInput.js',
    brings:
      'A click beside a list closes it also while a Korean syllable is typed: the end of the syllable would open it again',
    replace: [
      ['if (shouldDeferInput.value) return;', ''],
      ['if (el) processInputValue(el.value);', ''],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/composables/useComponentProps.js',
    brings:
      'Lists and forms appear sooner: names of properties are converted once, not again for each button',
    replace: [
      ...['camelCase', 'kebabCase'].map((name): [RegExp, string] => [
        new RegExp(`function ${name}\\(str\\) \\{\\s*return (.*);\\s*\\}`),
        `const ${name} = remembered((str) => $1);`,
      ]),
      [
        'export { provideThemeContext };',
        `export { provideThemeContext };
function remembered(spell) {
  const known = new Map();
  return (name) => known.get(name) ?? known.set(name, spell(name)).get(name);
}`,
      ],
    ],
  },
  {
    file: '@nuxt/ui/dist/runtime/composables/useComponentProps.js',
    brings: 'Lists and forms appear sooner: three proxy traps that change nothing are removed',
    replace: [[/\s*has: [^\n]*\n\s*ownKeys: [^\n]*\n\s*getOwnPropertyDescriptor: [^\n]*\n/, '\n']],
  },
  {
    file: 'axios/lib/adapters/fetch.js',
    brings:
      'The first page loads without the adapter that only tests use: browsers use the first one that works',
    onlyBuilt: true,
    replace: instead('export const getFetch = () => null; export const isFetchAdapter = () => false'),
  },
  {
    file: 'axios/lib/helpers/HttpStatusCode.js',
    brings: 'The first page loads without the names of all status codes',
    replace: instead('export default {}'),
  },
]

/** Vite keeps the bundled library until the name of one of its plugins changes, so the name changes with `CHANGES`. */
function bundledName() {
  const texts = CHANGES.flatMap(({ replace }) => replace.map(String))
  return `lean kit ${createHash('sha1').update(texts.join()).digest('hex').slice(0, 8)}`
}

/** Returns the style sheet that Nuxt UI would otherwise generate from these colours in the browser. */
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
