const PATIENCE_MS = 3_000

/**
 * Loads data that improves an action but isn't required for it, such as whether a recipient has left.
 * Returns `undefined` after a failure, a refusal or 3 seconds, and never throws.
 */
export const readIfPossible = <Answer>(read: (signal: AbortSignal) => Promise<Answer>) =>
  new Promise<Answer | undefined>((resolve) => {
    const signal = AbortSignal.timeout(PATIENCE_MS)
    const giveUp = () => resolve(undefined)
    signal.addEventListener('abort', giveUp)
    Promise.resolve(signal).then(read).then(resolve, giveUp)
  })
