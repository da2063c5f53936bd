import { h } from 'vue'

/**
 * Shows "정도윤(1015)" on one line. A long name is cut before the number, which tells people with the same name apart. Other
 * brackets, as in "강은우 (초등 3학년)", belong to the name.
 */
export function NameText({ text }: { text: string }) {
  const [, name, detail] = /^(.+)(\([\w.*-]{1,14}\))$/.exec(text) ?? []
  if (!name) return text
  return h('span', { class: 'flex min-w-0' }, [h('span', { class: 'truncate' }, name), h('span', detail)])
}
NameText.props = ['text']
