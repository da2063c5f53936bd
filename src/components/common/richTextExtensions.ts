import Highlight from '@tiptap/extension-highlight'
import Link from '@tiptap/extension-link'
import TextAlign from '@tiptap/extension-text-align'
import { FontSize, TextStyle } from '@tiptap/extension-text-style'
import { Placeholder } from '@tiptap/extensions'
import StarterKit from '@tiptap/starter-kit'
import { safeLink } from '@/utils/links'

const SafeLink = Link.extend({
  /** Keeps only the address of a link. Its other attributes are always the ones below, also for pasted links. */
  addAttributes() {
    return { href: { default: null } }
  },
}).configure({
  openOnClick: false,
  defaultProtocol: 'https',
  HTMLAttributes: { rel: 'noopener noreferrer', target: '_blank' },
  isAllowedUri: (address) => Boolean(safeLink(address, ['mailto:', 'tel:'])),
})

/** Everything that formatted text of this system can hold. */
export const richTextExtensions = (placeholder: () => string) => [
  StarterKit.configure({ heading: { levels: [2, 3] }, link: false, trailingNode: false }),
  SafeLink,
  Highlight,
  TextStyle,
  FontSize,
  TextAlign.configure({ types: ['heading', 'paragraph'], alignments: ['left', 'center', 'right'] }),
  Placeholder.configure({ placeholder, showOnlyWhenEditable: false }),
]
