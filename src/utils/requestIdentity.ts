type RandomSource = Pick<Crypto, 'getRandomValues'> & Partial<Pick<Crypto, 'randomUUID'>>

/** Returns a new version 4 UUID. `randomUUID` is missing in pages without a secure origin. */
export function createRequestId(random: RandomSource = crypto) {
  if (random.randomUUID) return random.randomUUID() as string
  const bytes = random.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  const hex = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/**
 * One opening of a form or dialog. Its requests are only remembered until it ends: the same content sent from the next opening
 * isn't a repetition.
 */
export interface Opening {
  isOver: boolean
}
/** The forms and dialogs that are sending a request, the latest last. */
const sending: Opening[] = []
/** Returns the form or dialog that has started to send a request last; `undefined` if none is sending. */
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
 * Returns a function that adds a `request_id` to request bodies. It stays the same while the body does, so that the server
 * carries out a repeated request only once. Create a new keeper for each opening of a form or dialog: otherwise the same record,
 * created again on purpose, would count as a repetition.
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
/** Creates the key of a scheduled message: 32 random letters that can't be guessed. */
export const createRequestKey = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(32)), (byte) => KEY_LETTERS[byte % 64]).join('')
