import { ClientError, failureKind } from '@/core/errors'

/** What a write is based on. Nothing has been sent yet: when it cannot be read, nobody has to doubt the outcome. */
export async function readBeforeWrite<Answer>(read: Promise<Answer>, failure: string) {
  try {
    return await read
  } catch (cause) {
    throw failureKind(cause) === 'uncertain' ? new ClientError(failure) : cause
  }
}
