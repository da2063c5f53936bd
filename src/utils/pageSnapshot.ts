const LEFT_OUT = 'script, iframe, frame, object, embed, audio, video, .app-page-visual'
const REMOVED = ['id', 'autofocus', 'role', 'aria-modal', 'aria-labelledby', 'aria-describedby']

/** Returns an inert copy of an element as it looks now. Call `restoreScroll` once the copy is in the document. */
export function takeSnapshot(original: HTMLElement) {
  const copy = original.cloneNode(true) as HTMLElement
  const scrolled: { element: Element; top: number; left: number }[] = []
  const originals = [original, ...original.querySelectorAll('*')]
  const copies = [copy, ...copy.querySelectorAll('*')]
  originals.forEach((element, index) => {
    const twin = copies[index]!
    for (const name of twin.getAttributeNames())
      if (REMOVED.includes(name) || name.startsWith('on')) twin.removeAttribute(name)
    copyState(element, twin)
    if (element.scrollTop || element.scrollLeft)
      scrolled.push({ element: twin, top: element.scrollTop, left: element.scrollLeft })
  })
  for (const element of copy.querySelectorAll(LEFT_OUT)) element.remove()
  return {
    copy,
    restoreScroll() {
      for (const { element, top, left } of scrolled)
        Object.assign(element, { scrollTop: top, scrollLeft: left })
    },
  }
}

/** Copies what `cloneNode` leaves out: everything that was typed, chosen or drawn. */
function copyState(original: Element, copy: Element) {
  if (original instanceof HTMLInputElement && copy instanceof HTMLInputElement) {
    // Two radio groups of one name would be one group, and the copy would uncheck the live page's choice.
    copy.removeAttribute('name')
    copy.value = original.type === 'file' ? '' : original.value
    copy.checked = original.checked
  } else if (original instanceof HTMLTextAreaElement) {
    ;(copy as HTMLTextAreaElement).value = original.value
  } else if (original instanceof HTMLSelectElement) {
    ;(copy as HTMLSelectElement).selectedIndex = original.selectedIndex
  } else if (original instanceof HTMLCanvasElement) {
    try {
      ;(copy as HTMLCanvasElement).getContext('2d')?.drawImage(original, 0, 0)
    } catch {
      // The canvas stays blank for the short time of the transition.
    }
  }
}
