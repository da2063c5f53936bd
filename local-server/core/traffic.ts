/** Counts the running requests, so that a test can wait for the last response or hold one back. */
export class Traffic {
  private running = 0
  private waiting: (() => void)[] = []
  private held = new Set<() => void>()

  get isIdle() {
    return !this.running
  }

  begin() {
    this.running++
  }

  end() {
    this.running--
    if (this.isIdle) for (const done of this.waiting.splice(0)) done()
  }

  /** Waits until all requests have been answered, except those held back. */
  async idle() {
    while (!this.isIdle) await new Promise<void>((done) => this.waiting.push(done))
  }

  /**
   * Holds back one request, which awaits `pass`. `asked` resolves when the request has arrived; `release`
   * lets it continue.
   */
  gate() {
    let come = () => {}
    let goOn = () => {}
    let isWaiting = false
    const asked = new Promise<void>((done) => (come = done))
    const released = new Promise<void>((done) => (goOn = done))
    const release = () => {
      // A released request is running again, so `idle` waits for it.
      if (this.held.delete(release) && isWaiting) this.begin()
      goOn()
    }
    this.held.add(release)
    const pass = async () => {
      come()
      if (!this.held.has(release)) return
      isWaiting = true
      this.end()
      await released
    }
    return { asked, release, pass }
  }

  releaseAll() {
    for (const release of this.held) release()
  }
}
