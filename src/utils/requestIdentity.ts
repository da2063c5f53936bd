type RandomSource = Pick<Crypto, 'getRandomValues'> & Partial<Pick<Crypto, 'randomUUID'>>

/** A fresh version 4 UUID. Pages without a secure origin have no ready-made generator. */
export function createRequestId(random: RandomSource = crypto) {
  if (random.randomUUID) return random.randomUUID() as string
  const bytes = random.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  const hex = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/**
 * Stamps request bodies with an identity that stays the same while the body does, so that the server carries out a
 * repeated submission once. Make one keeper for each opening of a form or dialog: with an older one, the same record
 * made again on purpose would pass for a repetition.
 */
export function createRequestIdKeeper(makeId: () => string = createRequestId) {
  let lastBody = ''
  let id = ''
  return function stamp<Body extends object>(body: Body): Body & { request_id: string } {
    const text = JSON.stringify(body)
    if (text !== lastBody || !id) {
      lastBody = text
      id = makeId()
    }
    return { ...body, request_id: id }
  }
}
