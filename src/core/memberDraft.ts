import { createRequestId } from '@/utils/requestIdentity'

/**
 * What the work assistant understood of a new member, on its way to the registration form: once, for the same account and
 * centre, and only inside the running page. Names and numbers of people belong neither in an address nor in storage.
 */
export type MemberDraftFields = Partial<Record<(typeof FIELDS)[number], string>>

const FIELDS = ['name', 'tel', 'email', 'birth'] as const
const LIFETIME_MS = 600_000

let held:
  | { id: string; center: string; actor: string; createdAt: number; fields: MemberDraftFields }
  | undefined

/** Answers the draft's id, for the form's address. */
export function saveMemberDraft(
  center: string,
  userId: number | string,
  understood: Record<string, unknown>,
): string {
  const fields: MemberDraftFields = {}
  for (const name of FIELDS) {
    const value = understood[name]
    if (typeof value === 'string') fields[name] = value
  }
  held = { id: createRequestId(), center, actor: String(userId), createdAt: Date.now(), fields }
  return held.id
}

export function takeMemberDraft(
  id: string,
  center: string,
  userId: number | string,
): MemberDraftFields | undefined {
  if (held?.id !== id) return undefined
  const draft = held
  held = undefined
  const isOwn = draft.center === center && draft.actor === String(userId)
  return isOwn && Date.now() - draft.createdAt <= LIFETIME_MS ? draft.fields : undefined
}

export function clearMemberDraft(id?: string) {
  if (!id || held?.id === id) held = undefined
}
