/** The address to hand on; the server gives it whole or as a path of the web client. Empty: it gave none. */
export function inviteLink({ url = '', path = '' }: { url?: string; path?: string }, client: string) {
  const [whole, part] = [url.trim(), path.trim() || url.trim()]
  if (/^https?:\/\//.test(whole)) return whole
  return part && new URL(part, `${client}/`).href
}
