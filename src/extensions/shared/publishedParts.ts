import { briefNames } from '@/utils/briefNames'

/** A part of a result that can be left out when publishing, such as the comments or a file. */
export interface PublishedPart {
  label: string
  /** Names of the results whose published version includes the part. */
  kept: string[]
  /** Names of the results that were published without the part. It may have been left out, or added later. */
  fresh: string[]
}

/** Returns a part with the names of the results that were published with it, and of those that were published without it. */
export const comparePart = <Entry>(
  label: string,
  published: readonly Entry[],
  distinctName: (entry: Entry) => string,
  { isIn, isRead }: { isIn: (entry: Entry) => boolean; isRead: (entry: Entry) => boolean },
): PublishedPart => ({
  label,
  kept: published.filter(isRead).map(distinctName),
  fresh: published.filter((entry) => isIn(entry) && !isRead(entry)).map(distinctName),
})

/** Returns the text below a part's checkbox. It names the members whose family would see more or less than before. */
export function partNote({ kept, fresh }: PublishedPart, isTicked: boolean, unit?: string) {
  const told = (words: string, names: string[]) =>
    names.length ? `${words}: ${briefNames(names, unit)}` : undefined
  if (isTicked) return told('지난번에 공개하지 않은 내용도 공개합니다', fresh)
  return (
    told('지금 공개된 내용이 사라집니다', kept) ??
    told('지난번에 공개하지 않아 이번에도 공개하지 않습니다', fresh)
  )
}

/**
 * Returns a text for the end of the success message that names the parts left out when results were published again.
 * `isUnknown`: the earlier publication couldn't be loaded.
 */
export function leftOutText(unticked: readonly PublishedPart[], isUnknown = false) {
  const isLeftOut = ({ kept, fresh }: PublishedPart) => isUnknown || kept.length || fresh.length
  const labels = unticked.filter(isLeftOut).map(({ label }) => label)
  return labels.length ? ` 공개하지 않은 내용: ${briefNames(labels, '개')}` : ''
}
