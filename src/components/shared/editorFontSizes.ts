/** The text sizes of notes and notices; the empty one is the text's own. */
export const EDITOR_FONT_SIZES = [
  { label: '작게', value: '14px' },
  { label: '보통', value: '' },
  { label: '크게', value: '18px' },
]
