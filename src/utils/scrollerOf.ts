/** Returns the nearest element that scrolls its content. */
export function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  for (let box = element; box; box = box.parentElement)
    if (/auto|scroll/.test(getComputedStyle(box).overflowY)) return box
  return null
}
