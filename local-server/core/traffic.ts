/** Which requests are under way, so that a test can wait for the last answer or keep one back. */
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

  /** A gate for one request: `pass` waits there, `asked` says that it has come, `release` lets it go on. */
  gate() {
    let come = () => {}
    let goOn = () => {}
    let isWaiting = false
    const asked = new Promise<void>((done) => (come = done))
    const released = new Promise<void>((done) => (goOn = done))
    const release = () => {
      // From now on the request counts as under way: `idle` waits for it, too.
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
