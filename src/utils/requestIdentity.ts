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
 * One opening of a form or dialog. With it ends the memory of what it has sent: the same sent from the next one is meant once more.
 */
export interface Opening {
  isOver: boolean
}
/** Those whose writes are under way, the latest last. */
const sending: Opening[] = []
/** The one that sends now. */
export const presentOpening = () => sending.at(-1)

export async function sendFrom<Answer>(opening: Opening, write: () => Promise<Answer>) {
  sending.push(opening)
  try {
    return await write()
  } finally {
    sending.splice(sending.lastIndexOf(opening), 1)
  }
}

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value)

/**
 * Stamps request bodies with an identity that stays the same while the body does, so that the server carries out a
 * repeated submission once. Make one keeper for each opening of a form or dialog: with an older one, the same record
 * made again on purpose would pass for a repetition.
 */
export function createRequestIdKeeper(makeId: () => string = createRequestId) {
  let lastBody = ''
  let id = ''
  return <Body extends object>(body: Body): Body & { request_id: string } => {
    const text = JSON.stringify(body)
    if (text !== lastBody || !id) {
      lastBody = text
      id = makeId()
    }
    return { ...body, request_id: id }
  }
}

const KEY_LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-'
/** Scheduled messages are known by 32 letters that nobody guesses. */
export const createRequestKey = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(32)), (byte) => KEY_LETTERS[byte % 64]).join('')
