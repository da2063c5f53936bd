import { briefNames } from '@/utils/briefNames'

/** What can be held back when results are published, such as the comments or a file. */
export interface PublishedPart {
  label: string
  /** Names of the results with which families read it since the last publishing. */
  kept: string[]
  /** Names of the results that were published without it. No record tells whether it was held back or added later. */
  fresh: string[]
}

/** Compares results that were published before with what families read of them. */
export const comparePart = <Entry>(
  label: string,
  published: readonly Entry[],
  called: (entry: Entry) => string,
  { isIn, isRead }: { isIn: (entry: Entry) => boolean; isRead: (entry: Entry) => boolean },
): PublishedPart => ({
  label,
  kept: published.filter(isRead).map(called),
  fresh: published.filter((entry) => isIn(entry) && !isRead(entry)).map(called),
})

/** Whose family gets more or less than it has, for the text below the part's box. */
export function partNote({ kept, fresh }: PublishedPart, isTicked: boolean, unit?: string) {
  const told = (words: string, names: string[]) =>
    names.length ? `${words}: ${briefNames(names, unit)}` : undefined
  if (isTicked) return told('지난번에 공개하지 않은 내용도 공개합니다', fresh)
  return (
    told('지금 공개된 내용이 사라집니다', kept) ??
    told('지난번에 공개하지 않아 이번에도 공개하지 않습니다', fresh)
  )
}

/** Follows the message of success if results were published again without these parts, or if nobody knows whether it was again. */
export function leftOutText(unticked: readonly PublishedPart[], isUnknown = false) {
  const isLeftOut = ({ kept, fresh }: PublishedPart) => isUnknown || kept.length || fresh.length
  const labels = unticked.filter(isLeftOut).map(({ label }) => label)
  return labels.length ? ` 공개하지 않은 내용: ${briefNames(labels, '개')}` : ''
}
