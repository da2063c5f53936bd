const LOCK = 'orvena:kiosk'

/** Tells the browser's other windows that a check-in kiosk runs in this one, until the returned function is called. */
export function announceKiosk() {
  let end!: () => void
  const isOver = new Promise<void>((done) => (end = done))
  void navigator.locks?.request(LOCK, { mode: 'shared' }, () => isOver).catch(() => {})
  return end
}

/**
 * Whether a kiosk runs in any window of this browser. The attendance lock can't tell: it remains when the
 * window was just closed. `false` if the browser refuses locks, as it does where it blocks storage.
 */
export async function isKioskRunning() {
  const locks = await navigator.locks?.query().catch(() => undefined)
  return !!locks?.held?.some(({ name }) => name === LOCK)
}
