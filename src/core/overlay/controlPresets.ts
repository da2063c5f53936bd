/**
 * Ready-made properties for the kit's controls, to be set with `v-bind`. Each is named after the control's
 * purpose, which decides its size and touch area. Properties that all controls share are in the kit theme.
 */
const control = { size: 'xl' } as const
const tall = 'min-h-10 touch:min-h-12'
const wrap = 'text-center whitespace-normal'

/** Look of form controls. They have it by default: pass it explicitly only inside containers that set another size. */
export const FORM_CONTROL_PRESETS = Object.freeze({
  formField: control,
  input: control,
  inputDate: control,
  inputTime: control,
  select: control,
  textarea: control,
  selectMenu: control,
  inputMenu: control,
  radioGroup: {
    ...control,
    class: 'w-full',
    ui: {
      fieldset: 'grid w-full grid-cols-[repeat(auto-fit,minmax(min(6rem,100%),1fr))] gap-2',
      item: `${tall} px-3 py-1.5`,
      label: 'whitespace-normal',
    },
  },
} as const)

export const AUTH_FORM_PRESETS = Object.freeze({
  input: {
    ...control,
    class: 'w-full [&_input]:min-h-12 [&_input]:placeholder:text-sm',
  },
  formField: {
    ...control,
    ui: { labelWrapper: 'sr-only', description: 'sr-only', container: 'mt-0', error: 'text-sm' },
  },
  button: { ...control, class: `w-full min-h-12 text-base font-bold ${wrap}` },
  link: {
    color: 'neutral',
    variant: 'link',
    size: 'md',
    class: 'min-h-6 touch:min-h-11 p-0 font-normal whitespace-normal',
  },
  checkbox: { size: 'md', ui: { root: 'min-h-6 items-center', label: 'font-normal' } },
} as const)

export const ACTION_BUTTON_PRESET = Object.freeze({
  button: { ...control, class: `${tall} justify-center ${wrap}` },
} as const)

export const DIALOG_BUTTON_PRESET = Object.freeze({
  button: {
    ...control,
    class: `${tall} justify-center ${wrap} break-keep px-6 max-md:min-w-fit max-md:flex-1 max-md:px-3 md:min-w-28`,
  },
} as const)

export const LARGE_BUTTON_PRESET = Object.freeze({
  ...control,
  class: `min-h-10 justify-center ${wrap}`,
} as const)

export const COMPACT_BUTTON_PRESET = Object.freeze({
  size: 'md',
  class: 'touch-area justify-center shrink-0 touch:min-h-10',
} as const)

const start = `${tall} justify-start text-start whitespace-normal`
export const START_BUTTON_PRESET = Object.freeze({ ...control, class: start } as const)

export const MENU_ITEM_BUTTON_PRESET = Object.freeze({
  ...control,
  variant: 'ghost',
  class:
    'w-full min-h-10 touch:min-h-11 justify-start p-2 text-start font-normal whitespace-normal break-keep',
  ui: { leadingIcon: 'size-4' },
} as const)

export const DISCLOSURE_BUTTON_PRESET = Object.freeze({
  ...control,
  variant: 'ghost',
  trailingIcon: 'i-lucide-chevron-down',
  class: `group w-full ${tall} justify-start text-start whitespace-normal`,
  ui: {
    trailingIcon: 'ms-auto transition-transform group-aria-expanded:rotate-180 motion-reduce:transition-none',
  },
} as const)

const square = 'justify-center p-0'
export const ICON_BUTTON_PRESET = Object.freeze({
  variant: 'ghost',
  square: true,
  class: `size-10 touch:size-12 shrink-0 ${square}`,
  ui: { leadingIcon: 'size-4' },
} as const)

export const TOOLBAR_ICON_BUTTON_PRESET = Object.freeze({
  ...control,
  variant: 'ghost',
  square: true,
  class: `size-10 touch:size-11 shrink-0 ${square}`,
  ui: { leadingIcon: 'size-4' },
} as const)

export const SMALL_ICON_BUTTON_PRESET = Object.freeze({
  size: 'sm',
  variant: 'ghost',
  square: true,
  class: `touch-area size-8 touch:size-10 shrink-0 ${square}`,
  ui: { leadingIcon: 'size-4' },
} as const)

export const SMALL_GHOST_BUTTON_PRESET = Object.freeze({
  size: 'sm',
  variant: 'ghost',
  class: 'min-h-8 touch:min-h-11 justify-center',
  ui: { leadingIcon: 'size-4' },
} as const)

/**
 * Attributes of fields for names and numbers of other people, and for answers that are compared letter by letter: neither the
 * browser nor a phone's keyboard fills, corrects or capitalises them.
 */
export const NO_AUTOFILL = {
  autocomplete: 'off',
  autocorrect: 'off',
  autocapitalize: 'off',
  spellcheck: false,
} as const

export const MENU_ITEMS_UI_PRESET = Object.freeze({
  item: 'min-h-10 touch:min-h-11 items-center',
  itemLeadingIcon: 'size-4 text-current group-data-highlighted:text-current',
  itemLabel: 'whitespace-normal wrap-anywhere',
  itemDescription: 'text-xs font-normal whitespace-normal',
} as const)

export const DROPDOWN_MENU_PRESET = Object.freeze({
  ...control,
  ui: {
    content: 'min-w-[min(10rem,calc(100vw-2rem))] max-w-[calc(100vw-2rem)]',
    item: 'min-h-10 touch:min-h-11 p-2',
    itemLeadingIcon: 'size-4 text-current group-data-highlighted:text-current',
    itemLabel: 'whitespace-normal break-keep',
  },
} as const)

export const SEGMENTED_RADIO_PRESET = Object.freeze({
  ...control,
  variant: 'card',
  indicator: 'hidden',
  ui: {
    fieldset: 'grid w-full grid-cols-[repeat(auto-fit,minmax(2.5rem,1fr))] gap-1',
    item: `${tall} justify-center px-1 text-center`,
  },
} as const)

const pageButton = 'h-8 min-w-8 touch:h-11 touch:min-w-11'
export const PAGINATION_PRESET = Object.freeze({
  size: 'sm',
  variant: 'ghost',
  activeVariant: 'soft',
  ui: {
    list: 'flex-wrap justify-center',
    first: pageButton,
    prev: pageButton,
    item: pageButton,
    next: pageButton,
    last: pageButton,
  },
} as const)

/** Look of buttons that stand side by side as choices. The chosen one has the skin's pale tint. */
export const choiceLook = (isChosen: boolean) => ({ variant: isChosen ? 'soft' : 'outline' }) as const
