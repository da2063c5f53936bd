/*
 * Gathers the requests for lesson notes in one object whose methods take the center's code first.
 * Loading methods accept a signal to abort them. Saving and deleting send the revision they are
 * based on, so that the server can tell an outdated request.
 */
import type { PersonSearchPage } from '@/utils/personSearch'
import { createExtensionClient } from '../shared/extensionClient'
import type { LessonNote, LessonNoteOptions, LessonNotePage, LinkedWork } from './records'

export type NoteBody = Omit<
  LessonNote,
  'member' | 'works' | 'unavailable_work_count' | 'revision' | 'creator_name'
> & {
  member_id: number | string
  /** Revision that the edits are based on; 0 for a new note. */
  expected_revision: number
  /** Sent only if portfolio works can be linked. */
  work_ids?: string[]
}

const client = createExtensionClient('/lesson-notes/', {
  endsWithRefusal: (status) => [400, 403, 404, 409, 415].includes(status),
})
/**
 * The id is encoded because it becomes part of the path: 'a/b' turns into 'a%2Fb' and stays one
 * segment.
 */
const notePath = (id: string) => `notes/${encodeURIComponent(id)}/`

export const lessonNotesApi = {
  options: (code: string, signal?: AbortSignal) =>
    client.get<LessonNoteOptions>(code, 'options/', {}, { signal }),
  notes: (code: string, params: object, signal?: AbortSignal) =>
    client.get<LessonNotePage>(code, 'notes/', params, { signal }),
  note: (code: string, id: string, signal?: AbortSignal) =>
    client.get<LessonNote>(code, notePath(id), {}, { signal }),
  // Revision 0 is falsy, so a new note goes to the collection with its id in the body. Revision 3,
  // for example, patches the note at its own path.
  save: (code: string, body: NoteBody) =>
    body.expected_revision
      ? client.write<LessonNote>(code, notePath(body.id), body, 'patch')
      : client.write<LessonNote>(code, 'notes/', body),
  remove: (code: string, { id, revision }: LessonNote) =>
    client.write(code, `${notePath(id)}delete/`, { expected_revision: revision }),
  members: (code: string, params: object, signal?: AbortSignal) =>
    client.get<PersonSearchPage>(code, 'members/', params, { signal }),
  works: (code: string, params: object, signal?: AbortSignal) =>
    client.get<{ results: LinkedWork[]; count: number }>(code, 'works/', params, { signal }),
}
