/*
 * Turns each portfolio operation into a request below one base path, with the center's code passed
 * along to a shared client. Reads accept an abort signal, while writes don't. Saving and the
 * actions on a work send the revision they are based on, and writes use the long file timeout.
 */
import type { PersonSearchPage } from '@/utils/personSearch'
import { AS_FILE, createExtensionClient, FILE_TIMEOUT } from '../shared/extensionClient'
import type {
  PortfolioAsset,
  PortfolioAssignmentSource,
  PortfolioOptions,
  PortfolioRow,
  PortfolioWork,
} from './records'

export interface WorkBody {
  /**
   * Chosen by the form, also for a new work, so that files can refer to the work before it is
   * stored.
   */
  id: string
  member_id: number | string
  lesson_ids: number[]
  title: string
  date: string
  description: string
  /** Revision that the edits are based on; 0 for a new work. */
  expected_revision: number
  /** Ids of the files: first those that are kept, then the uploaded ones. */
  asset_ids: string[]
  links: { name: string; url: string }[]
}
export type WorkAction = 'publish' | 'unpublish' | 'delete'

/**
 * The predicate is true for the listed statuses, such as 409, and false for others, such as 500.
 */
const client = createExtensionClient('/portfolios/', {
  endsWithRefusal: (status) => [400, 403, 404, 409, 410, 415].includes(status),
})
const SLOWLY = { timeout: FILE_TIMEOUT }
/**
 * Encoding keeps an id with a slash or question mark within one segment of the path.
 */
const workPath = (id: string) => `works/${encodeURIComponent(id)}/`

export const portfoliosApi = {
  options: (code: string, signal?: AbortSignal) =>
    client.get<PortfolioOptions>(code, 'options/', {}, { signal }),
  works: (code: string, params: object, signal?: AbortSignal) =>
    client.get<{ results: PortfolioRow[]; count: number }>(code, 'works/', params, { signal }),
  work: (code: string, id: string, signal?: AbortSignal) =>
    client.get<PortfolioWork>(code, workPath(id), {}, { signal }),
  // Revision 0 posts to the collection and creates a work; any other revision patches the work at
  // its own path. A caller that resets the revision therefore switches from changing to creating.
  save: (code: string, body: WorkBody) =>
    body.expected_revision
      ? client.write<PortfolioWork>(code, workPath(body.id), body, 'patch', SLOWLY)
      : client.write<PortfolioWork>(code, 'works/', body, 'post', SLOWLY),
  // Takes the whole work so that the id and the revision come from the same copy. A deletion
  // answers with a marker instead of a work, which callers have to tell apart.
  act: (code: string, { id, revision }: PortfolioWork, action: WorkAction) =>
    client.write<PortfolioWork | { deleted: true }>(
      code,
      `${workPath(id)}action/`,
      { action, expected_revision: revision },
      'post',
      SLOWLY,
    ),
  file: (code: string, work: string, asset: string, signal?: AbortSignal) =>
    client.get<Blob>(
      code,
      `${workPath(work)}assets/${encodeURIComponent(asset)}/file/`,
      {},
      { ...AS_FILE, signal },
    ),
  members: (code: string, params: object, signal?: AbortSignal) =>
    client.get<PersonSearchPage>(code, 'members/', params, { signal }),
  assignments: (code: string, params: object, signal?: AbortSignal) =>
    client.get<{ results: PortfolioAssignmentSource[]; count: number }>(code, 'assignments/', params, {
      signal,
    }),
  // Returns the copied asset, whose id the form then sends in asset_ids when it saves the work.
  copyAssignment: (
    code: string,
    body: { member_id: number | string; work_id: string; submission_id: number | string },
  ) => client.write<PortfolioAsset>(code, 'assignments/', body, 'post', SLOWLY),
}
