/**
 * Resolves once the browser has drawn the current state. Use it to delay work that nobody waits for. In a hidden window, where
 * nothing is drawn, it resolves after 200 ms.
 */
export const afterPaint = () =>
  new Promise<void>((go) => {
    requestAnimationFrame(() => setTimeout(go))
    setTimeout(go, 200)
  })
