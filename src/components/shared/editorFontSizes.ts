/** Text sizes for notes and notices. An empty value removes the formatting. */
export const EDITOR_FONT_SIZES = [
  { label: '작게', value: '14px' },
  { label: '보통', value: '' },
  { label: '크게', value: '18px' },
]
