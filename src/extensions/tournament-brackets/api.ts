import { request, type RequestOptions } from '@/api/request'
import type { PersonSearchPage } from '@/utils/personSearch'
import { AS_FILE } from '../shared/extensionClient'
import type { BracketDraft, BracketRow, MatchReason, Sides, TournamentBracket } from './records'

const PREFIX = '/tournament-brackets/'
const bracketPath = (id: string) => `${PREFIX}brackets/${encodeURIComponent(id)}/`

export interface MatchResultBody {
  match_id: string
  winner: string
  scores: Sides<number | null>
  reason: MatchReason
  /** The user has agreed to delete the later results that the change affects. */
  confirm: boolean
}
interface Actions {
  draw: object
  swap: { a: number; b: number }
  start: object
  reset: { confirm: true }
  result: MatchResultBody
}

/** The server doesn't support idempotency keys: each request has the revision it is based on, and a new bracket its own id. */
export const bracketsApi = {
  list: (code: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: BracketRow[]; count: number }>(code, `${PREFIX}brackets/`, { params, signal }),
  create: (code: string, body: BracketDraft & { id: string }) =>
    request.post<TournamentBracket>(code, `${PREFIX}brackets/`, body),
  get: (code: string, id: string, options?: RequestOptions) =>
    request.get<TournamentBracket>(code, bracketPath(id), options),
  save: (code: string, id: string, body: BracketDraft & { revision: number }, options?: RequestOptions) =>
    request.patch<TournamentBracket>(code, bracketPath(id), body, options),
  action: <Name extends keyof Actions>(
    code: string,
    id: string,
    action: Name,
    body: { revision: number } & Actions[Name],
  ) => request.post<TournamentBracket>(code, `${bracketPath(id)}${action}/`, body),
  members: (code: string, params: object, signal?: AbortSignal) =>
    request.get<PersonSearchPage>(code, `${PREFIX}members/`, { params, signal }),
  pdf: (code: string, id: string) => request.get<Blob>(code, `${bracketPath(id)}export/`, AS_FILE),
}
