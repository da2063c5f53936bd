/** An event that its listeners may prevent. */
export class Decision {
  defaultPrevented = false
  constructor(details: object = {}) {
    Object.assign(this, details)
  }
  preventDefault() {
    this.defaultPrevented = true
  }
}
