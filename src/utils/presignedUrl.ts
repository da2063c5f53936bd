export interface PresignedUrl {
  /** Origin and path: the stored object, whatever signature leads to it. */
  key: string
  url: string
  /** Milliseconds since 1970. */
  expiresAt: number
}

/** Reads a storage address that is signed for a limited time; any other text gives nothing. */
export function parsePresignedUrl(text: unknown): PresignedUrl | undefined {
  if (typeof text !== 'string' || !text.startsWith('https://') || !URL.canParse(text)) return
  const { origin, pathname, searchParams, username, password } = new URL(text)
  const date = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/.exec(searchParams.get('X-Amz-Date') ?? '')
  const lifetime = Number(searchParams.get('X-Amz-Expires'))
  if (!searchParams.get('X-Amz-Signature') || !date || !(lifetime > 0) || username || password) return
  const [year, month, day, hour, minute, second] = date.slice(1).map(Number) as [
    number,
    number,
    number,
    number,
    number,
    number,
  ]
  const expiresAt = Date.UTC(year, month - 1, day, hour, minute, second) + lifetime * 1000
  return Number.isFinite(expiresAt) ? { key: origin + pathname, url: text, expiresAt } : undefined
}
