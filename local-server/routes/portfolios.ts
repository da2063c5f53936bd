/*
 * Stores members' portfolio works with their files and links, and serves them to staff and
 * families. Requests for a single work go through find, which searches only what visible lets the
 * account see. On a save, assetsOf builds the asset list, while the contents of uploads live apart
 * in world.files under the asset's id. A file taken from an assignment waits in copied until a
 * save names its id.
 */
import type { PortfolioAsset } from '../../src/extensions/portfolios/records'
import { check, fail, found } from '../core/errors'
import { directUpload, file } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { assignments, submissions } from '../tables/assignments'
import { settingsOf } from '../tables/centerSettings'
import { canAccess, seesAsMember } from '../tables/centers'
import { listCandidates, ownChildren, pdf } from '../tables/extensions'
import { members } from '../tables/members'
import { portfolioWorks, type StoredWork } from '../tables/portfolios'
import { uploaded } from './files'

const EXTENSIONS = '.jpg .jpeg .png .webp .gif .mp4 .webm .mov .mp3 .m4a .wav .pdf .docx .hwp'.split(' ')

/**
 * A work has a row id for the table and a key for clients. The key goes out as id, which is why
 * find compares call.id with key.
 */
const shown = (call: Call, { id: _id, key, member, ...work }: StoredWork) => {
  const { name, member_id } = call.rows(members).get(member)
  return { ...work, id: key, member: { id: member, name, member_id } }
}
/** Families see only what was published of their own children. */
function visible(call: Call) {
  const works = call.rows(portfolioWorks).rows
  if (!seesAsMember(call)) return works
  const own = ownChildren(call).map(({ id }) => id)
  return works.filter(({ member, published }) => published && own.includes(member))
}
/**
 * A hidden work and a missing one both reach found as undefined, so the account can't tell them
 * apart.
 */
const find = (call: Call) => found(visible(call).find(({ key }) => key === call.id))

const RULES = { title: { required: true, max: 120 }, date: { required: true } }

/** Returns a work's files after a save: kept ones, new uploads and links. */
function assetsOf(call: Call, kept: PortfolioAsset[]): PortfolioAsset[] {
  const { asset_ids, links } = call.body as { asset_ids: string[]; links: { name: string; url: string }[] }
  const known = [...kept, ...copies(call)]
  // The result follows the order of asset_ids, and a kept asset that isn't listed there is
  // dropped. An id is treated as a new upload only if no known asset has it.
  const files = asset_ids.map((id): PortfolioAsset => {
    const found = known.find((asset) => asset.id === id)
    if (found) return found
    const { file_name } = uploaded(call, id)
    const { bytes, type } = call.world.files.get(id)!
    const asset = call.world.uuid()
    // The content is stored again under the new asset id, so the work doesn't depend on the
    // upload's own entry. Saving the same upload in two works gives two assets.
    call.world.files.set(asset, call.world.files.get(id)!)
    return { id: asset, name: file_name, kind: 'file', size: bytes.length, mime_type: type }
  })
  // Assets made from links get a new id at each save and come after those from asset_ids. A link
  // without a name shows its address.
  return [
    ...files,
    ...links.map(({ name, url }): PortfolioAsset => ({
      id: call.world.uuid(),
      kind: 'link',
      name: name || url,
      url,
    })),
  ]
}
/**
 * Makes the assets of the stored works and the files copied from assignments findable by id. This
 * is how a copied file, which was never uploaded, gets into a work.
 */
const copies = (call: Call) =>
  call
    .rows(portfolioWorks)
    .rows.flatMap(({ assets }) => assets)
    .concat(copied.get(call.world) ?? [])
/** Files copied for a work that hasn't been saved yet. */
const copied = new WeakMap<object, PortfolioAsset[]>()

/**
 * Turns a request body into row fields. The id, revision and asset inputs are left out, and
 * callers add the key, the assets or the revision themselves where the table needs them.
 */
const stored = ({
  id: _id,
  member_id,
  expected_revision: _seen,
  asset_ids: _ids,
  links: _links,
  ...body
}: any) => ({
  ...body,
  member: Number(member_id),
})

const routes: Subsystem = (on) => {
  directUpload(on, '/portfolios/direct-upload/')
  // Managing needs both conditions: the account must not see the centre as a member, and it must
  // hold the manage right. The size limit comes to 52,428,800 bytes.
  on('GET /portfolios/options/', (call) => ({
    can_manage: !seesAsMember(call) && canAccess(call, 'portfolios', 'manage'),
    today: call.world.today,
    drive_ready: settingsOf(call.world, call.center).is_drive_linked,
    image_upload_enabled: true,
    extensions: EXTENSIONS,
    max_bytes: 50 * 1024 * 1024,
  }))
  on('GET /portfolios/works/', (call) => {
    // Query values are text or null, so ids are compared as text. A filter that isn't given lets
    // every work through.
    const [member, lesson] = ['member', 'lesson_context'].map((name) => call.query.get(name))
    const found = visible(call)
      .filter(
        (work) =>
          (!member || String(work.member) === member) &&
          (!lesson || work.lesson_ids.map(String).includes(lesson)),
      )
      .map((work) => {
        const { member: person, id: key, title, date, published, assets } = shown(call, work)
        const state = published ? 'published' : 'private'
        // The table searches and filters by plain fields, so the person's name, number and state
        // are laid out flat here.
        return {
          id: work.id,
          key,
          title,
          date,
          published,
          state,
          asset_count: assets.length,
          person,
          name: person.name,
          number: person.member_id,
        }
      })
    return new Table(found).page(call.query, {
      search: ['title', 'name', 'number'],
      filters: { state: true },
      // Removes the fields that were needed only for searching, and puts the key back in the place
      // of the row id.
      view: ({ key, person, name: _name, number: _number, ...row }) => ({ ...row, id: key, member: person }),
    })
  })
  on('POST /portfolios/works/', (call) => {
    check(call.body, RULES, true)
    const assets = assetsOf(call, [])
    const { id: key } = call.body
    // These fields come after the request's values, so a new work always starts unpublished.
    return shown(call, call.rows(portfolioWorks).add({ ...stored(call.body), key, published: false, assets }))
  })
  on('GET /portfolios/works/{id}/', (call) => shown(call, find(call)))
  on('PATCH /portfolios/works/{id}/', (call) => {
    check(call.body, RULES, false)
    const { id, assets } = find(call)
    const { expected_revision } = call.body
    // The table needs the row id that find has looked up, not the key from the address. The
    // revision is added again because stored drops it.
    return shown(
      call,
      call
        .rows(portfolioWorks)
        .change(id, { ...stored(call.body), expected_revision, assets: assetsOf(call, assets) }),
    )
  })
  on('POST /portfolios/works/{id}/action/', (call) => {
    const { id, revision } = find(call)
    const { action, expected_revision } = call.body
    // The revision is compared here for every action, because remove is given only the row id.
    if (expected_revision !== revision) fail(409, '다른 곳에서 작품이 변경되었습니다.')
    if (action !== 'delete')
      return shown(call, call.rows(portfolioWorks).change(id, { published: action === 'publish' }))
    call.rows(portfolioWorks).remove(id)
    return { deleted: true }
  })
  on('GET /portfolios/works/{id}/assets/{asset}/file/', (call) => {
    const asset = found(find(call).assets.find(({ id }) => id === call.param('asset')))
    // Uploaded content has priority. An asset without any, such as one copied from an assignment,
    // gets sample contents according to its type.
    const kept = call.world.files.get(asset.id)
    if (kept) return file(kept.bytes, kept.type)
    if (asset.mime_type === 'image/png') return file(PICTURE, 'image/png')
    return asset.mime_type === 'application/pdf' ? pdf(asset.name) : file(SILENCE, asset.mime_type ?? '')
  })
  on('GET /portfolios/members/', (call) => {
    const { results, ...page } = listCandidates(call)
    return {
      ...page,
      results: results.map(({ member_number, ...row }: any) => ({ ...row, member_id: member_number })),
    }
  })
  // Each submission gives one entry or none, so flatMap filters and reshapes in one pass. Without
  // a member in the query nothing matches, and the list is empty.
  on('GET /portfolios/assignments/', (call) =>
    new Table(
      call.rows(submissions).rows.flatMap(({ id, member, assignment, file_name, submitted_at }) =>
        String(member) === call.query.get('member') && file_name && submitted_at
          ? [
              {
                id,
                title: call.rows(assignments).get(assignment).title,
                name: file_name,
                date: submitted_at.slice(0, 10),
              },
            ]
          : [],
      ),
    ).page(call.query, { search: ['title'] }),
  )
  on('POST /portfolios/assignments/', (call) => {
    const { file_name = '' } = call.rows(submissions).get(call.body.submission_id)
    const asset: PortfolioAsset = {
      id: call.world.uuid(),
      name: file_name,
      kind: 'file',
      size: 2_400_000,
      mime_type: 'video/mp4',
      from_assignment: true,
    }
    // The asset belongs to no work yet. It joins one when a save lists its id in asset_ids.
    copied.set(call.world, [...(copied.get(call.world) ?? []), asset])
    return asset
  })
}
export default routes

/**
 * atob gives one character for each byte, so the character codes are the byte values.
 */
const bytesOf = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))
/** Contents of the sample files: a small picture and a short silent sound. */
const PICTURE = bytesOf(
  'iVBORw0KGgoAAAANSUhEUgAAAHgAAABQAgMAAACv9VkaAAAADFBMVEW63PVsqm76yFD///+knLUrAAAAxUlEQVR42u3SsQ0DMQgF0PNJNOlviUxxI7iAfTLKlRFTJrFODtiAU6SIItM+8W2Dl2XWx3Xhe8TMfPN1ZeYjyuYo/crP9PDo6PCY18LH5G8OdbSxwb4Hv2Xw10Y/9W8qEVH2mV61ewqFMWx22+FkDJuddqhsXn6rTM6bg3QQjGG2kS6zjXRQjGF2n661eXpqWadvLet06jira3eM6todi6cnMjjLkfRM8s0G72LcBqOYp8Fne9mVxfSetslYV2WyyJn8a/wAHcFcxfGZdqgAAAAASUVORK5CYII=',
)
const SILENCE = bytesOf('UklGRiQAAABXQVZFZm10IBAAAAABAAEAQB8AAEAfAAABAAgAZGF0YQAAAAA=')
