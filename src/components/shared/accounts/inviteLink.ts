/**
 * Returns the full address of an invitation. The server sends it whole or as a path of the web client; empty if it
 * sent none.
 */
export function inviteLink({ url = '', path = '' }: { url?: string; path?: string }, client: string) {
  const [whole, part] = [url.trim(), path.trim() || url.trim()]
  if (/^https?:\/\//.test(whole)) return whole
  return part && new URL(part, `${client}/`).href
}
