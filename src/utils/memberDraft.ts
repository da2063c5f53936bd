import { createRequestId } from './requestIdentity'

/** Data of a new member that the work assistant has recognised. */
export interface MemberDraftFields {
  name?: string
  tel?: string
  email?: string
  birth?: string
}
interface MemberDraft {
  id: string
  center: string
  actor: string
  createdAt: number
  fields: MemberDraftFields
}

const LIFETIME = 10 * 60_000
const FIELDS = ['name', 'tel', 'email', 'birth'] as const

/**
 * Draft that the assistant has passed to the member form. It is only in this page's memory; the address
 * contains its id.
 */
let held: MemberDraft | undefined

export function saveMemberDraft(center: string, account: number | string, source: object): string {
  const given = source as Record<string, unknown>
  const fields = Object.fromEntries(
    FIELDS.filter((name) => typeof given[name] === 'string').map((name) => [name, given[name]]),
  )
  held = { id: createRequestId(), center, actor: String(account), createdAt: Date.now(), fields }
  return held.id
}

/** Returns a draft once. Every call with its id removes it, even if the centre or account doesn't match. */
export function takeMemberDraft(
  id: string,
  center: string,
  account: number | string,
): MemberDraftFields | undefined {
  if (held?.id !== id) return undefined
  const draft = held
  held = undefined
  const isTheirs = draft.center === center && draft.actor === String(account)
  return isTheirs && Date.now() - draft.createdAt <= LIFETIME ? draft.fields : undefined
}

export function clearMemberDraft(id?: string) {
  if (!id || held?.id === id) held = undefined
}
