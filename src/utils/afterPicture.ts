/**
 * Once the browser has shown what is drawn now: what nobody waits for goes behind that. Where no picture is drawn, as in a
 * hidden window, the wait ends by itself.
 */
export const afterPicture = () =>
  new Promise<void>((go) => {
    requestAnimationFrame(() => setTimeout(go))
    setTimeout(go, 200)
  })
