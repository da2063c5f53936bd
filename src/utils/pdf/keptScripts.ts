/** Worker scripts in memory, by their address. New workers can start from them without a network. */
const kept = new Map<string, string>()

export async function keepScript(address: string) {
  // Scripts of the development server import others by address, which a script in memory cannot.
  if (import.meta.env.DEV || kept.has(address)) return
  const response = await fetch(address)
  if (!response.ok) return
  const script = new Blob([await response.arrayBuffer()], { type: 'text/javascript' })
  kept.set(address, URL.createObjectURL(script))
}

export const scriptAddress = (address: string) => kept.get(address) ?? address
