/** The nearest element that scrolls what stands in it. */
export function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  for (let box = element; box; box = box.parentElement)
    if (/auto|scroll/.test(getComputedStyle(box).overflowY)) return box
  return null
}
