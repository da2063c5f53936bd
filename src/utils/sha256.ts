type Bytes = Uint8Array<ArrayBuffer>

/** Returns the SHA-256 digest as 64 hexadecimal digits. `crypto.subtle` is missing in pages without a secure origin. */
export async function sha256(bytes: Bytes) {
  const digest = crypto.subtle
    ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
    : (await import('./sha256Software')).digestInSoftware(bytes)
  return hexadecimal(digest)
}

export const hexadecimal = (bytes: Uint8Array) =>
  [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('')
