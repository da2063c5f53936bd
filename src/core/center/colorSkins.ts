/** Colours for a centre's screens. The stylesheet holds their tokens under the same id. */
interface ColorSkin {
  id: string
  /** Name in the picker. */
  label: string
  /**
   * Background of main buttons; `content` is the text on it. `dark` and `darkContent` are the same for the
   * dark theme.
   */
  color: string
  content: string
  /** Colour of text on white, dark enough to be read. */
  ink: string
  dark: string
  darkContent: string
}

type LegacyColorSkin = Pick<ColorSkin, 'id' | 'label'> & { color?: string }

export const DEFAULT_SKIN = 'default'

const skin = (id: string, label: string, colours: string): Readonly<ColorSkin> => {
  const [color, content, ink, dark, darkContent] = colours.split(' ') as [
    string,
    string,
    string,
    string,
    string,
  ]
  return Object.freeze({ id, label, color, content, ink, dark, darkContent })
}

export const COLOR_SKINS: readonly Readonly<ColorSkin>[] = Object.freeze([
  skin('red', '빨강', '#c44f63 #fff #b03e52 #de8190 #4c0519'),
  skin('orange', '주황', '#f49a52 #431407 #a94a16 #f3aa70 #431407'),
  skin('yellow', '노랑', '#f3cf4a #242424 #242424 #f3d55d #242424'),
  skin('green', '초록', '#2b8468 #fff #207458 #6cae91 #052e23'),
  skin('blue', '파랑', '#4b74c8 #fff #3b63b4 #829dd5 #172554'),
  skin('indigo', '남색', '#696bc7 #fff #595bb5 #9391d9 #1e1b4b'),
  skin(DEFAULT_SKIN, '기본 보라', '#7d63cc #fff #7054bb #9b86e6 #241a40'),
])

/** Offered only to the centres that still use them. */
export const LEGACY_COLOR_SKINS: readonly Readonly<LegacyColorSkin>[] = Object.freeze([
  Object.freeze({ id: 'rose', label: '기존 로즈', color: '#af5c7f' }),
  Object.freeze({ id: 'coral', label: '기존 코랄', color: '#ad624e' }),
  Object.freeze({ id: 'slate', label: '먹색' }),
])

const KNOWN_IDS = new Set([...COLOR_SKINS, ...LEGACY_COLOR_SKINS].map(({ id }) => id))

export const normalizeColorSkin = (id: unknown): string =>
  typeof id === 'string' && KNOWN_IDS.has(id) ? id : DEFAULT_SKIN

export const colorSkinOptions = (current: string): readonly Readonly<ColorSkin | LegacyColorSkin>[] => [
  ...COLOR_SKINS,
  ...LEGACY_COLOR_SKINS.filter(({ id }) => id === current),
]

export const colorCacheKey = (center: string) => `orvena-center-color-v1:${center}`

/** Returns the skin that the centre had when it was last open on this device. */
export function readCenterColorSkin(center: string, storage?: Storage): string {
  if (!center) return DEFAULT_SKIN
  try {
    return normalizeColorSkin((storage ?? localStorage).getItem(colorCacheKey(center)))
  } catch {
    return DEFAULT_SKIN
  }
}

export function rememberCenterColorSkin(center: string, id: string, storage?: Storage) {
  if (!center) return
  try {
    ;(storage ?? localStorage).setItem(colorCacheKey(center), normalizeColorSkin(id))
  } catch {
    // Storage is blocked or full: the centre opens in the default colours next time.
  }
}

export function applyColorSkin(id: string) {
  if (typeof document !== 'undefined') document.documentElement.dataset.colorSkin = normalizeColorSkin(id)
}
