/*
 * Manages a centre's homepage, from the editable draft and its items to photos, address, domain
 * and figures. The site row holds the draft directly, with separate copies of the published
 * version and the one before it. Changes edit the draft, and publishing copies it over. Most
 * handlers answer with show, which turns the row into what the client sees. The revision number
 * ties edits together: content changes and the named actions must send the current one, and they
 * raise it, as item changes also do.
 */
import { COLOR_SKINS } from '../../src/core/center/colorSkins'
import { homepageCollections, titleOf } from '../../src/extensions/homepage/collections'
import { homepageSectionLabels } from '../../src/extensions/homepage/fields'
import {
  type HomepageAsset,
  type HomepageItem,
  type HomepageKind,
  type HomepageMetrics,
  type HomepageSite,
  type HomepageStatus,
} from '../../src/extensions/homepage/records'
import { sameValue } from '../../src/utils/sameValue'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { employees } from '../tables/employees'
import { homepages, newVersion, type HomepageRow, type HomepageVersion } from '../tables/homepage'
import { lessons } from '../tables/lessons'
import { toolUsage } from '../tables/tools'

const BASE_DOMAIN = 'home.example.com'
const CNAME_TARGET = `connect.${BASE_DOMAIN}`
const PHOTO_LIMIT = 20
/**
 * Compared after lower-casing, so entries here must be in lower case.
 */
const RESERVED = ['www', 'admin', 'happy-academy']
const STALE = '다른 화면에서 홈페이지가 변경되었습니다.'

const usageOf = (call: Call) => call.rows(toolUsage).rows.find(({ tool }) => tool === 'homepage')!
/**
 * Expects the site to exist already. The status and creation routes read the rows themselves
 * because they also run before there is one.
 */
const siteOf = (call: Call) => call.rows(homepages).rows[0]!

/** Returns the homepage for a change, if the client has its latest revision. */
function current(call: Call) {
  const site = siteOf(call)
  // The client must send the exact revision it last saw. Whoever calls this has to raise the
  // number after changing the site, or a second outdated client would not be noticed.
  if (call.body.revision !== site.revision) fail(409, STALE)
  return site
}

/**
 * Picks the three publishable parts and copies them deeply, so later edits to the draft cannot
 * reach into a stored version.
 */
const versionOf = ({ content, sections, items }: HomepageVersion): HomepageVersion =>
  structuredClone({ content, sections, items })

function show(call: Call, site: HomepageRow): HomepageSite {
  const { id, status, subdomain, revision, content, sections, items, domain } = site
  const { intro_text, hero_image, phone, address } = content
  // Each value counts as done when it is truthy: an empty text, a missing photo or a list of 0
  // items leaves its check open.
  const checks = {
    '기관 소개': intro_text,
    '대표 사진': hero_image,
    프로그램: items.programs.length,
    갤러리: items.gallery.length,
    연락처: phone,
    주소: address,
  }
  // The draft is compared with the published version through versionOf, so a new address, domain
  // or uploaded photo alone does not count as an unpublished change.
  return {
    id,
    status,
    subdomain,
    revision,
    content,
    sections,
    ...items,
    url: `https://${subdomain}.${BASE_DOMAIN}`,
    assets: site.assets.map((asset) => shownAsset(call, asset)),
    photo_limit: PHOTO_LIMIT,
    has_unpublished_changes: !sameValue(versionOf(site), site.published),
    can_restore: !!site.previous,
    previous_published_at: site.previous_published_at ?? null,
    completeness: { checks: Object.entries(checks).map(([label, value]) => ({ label, done: !!value })) },
    domain,
  }
}

/** Returns a photo with its address. Draws sample photos when they are first needed. */
function shownAsset(call: Call, { id, url, alt }: HomepageAsset): HomepageAsset {
  const { files } = call.world
  if (!files.has(url)) {
    // The colour is derived from the id, so a photo looks the same whenever it is drawn. Id 7
    // gives 7 * 53 = 371, which wraps to hue 11.
    const hue = (Number(id) * 53) % 360
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="960" height="640"><rect width="960" height="640" fill="hsl(${hue} 45% 82%)"/><circle cx="740" cy="170" r="70" fill="hsl(${hue + 40} 70% 70%)"/><path d="M0 640V430l260-170 220 150 190-110 290 190v150z" fill="hsl(${hue} 35% 52%)"/></svg>`
    files.set(url, { bytes: new TextEncoder().encode(picture), type: 'image/svg+xml', name: `${alt}.svg` })
  }
  // The stored url is the key into the world's files. Only this returned copy carries the address
  // a client can load.
  return { id, alt, url: call.fileUrl(url) }
}

/** Returns a valid, free address in lower case, or refuses it. */
function freeAddress(call: Call, value: unknown) {
  const name = String(value ?? '')
    .trim()
    .toLowerCase()
  // One character at each end plus 1 to 38 between them gives 3 to 40 in total. A hyphen may not
  // come first or last.
  if (!/^[a-z\d](?:[a-z\d-]{1,38})[a-z\d]$/.test(name))
    fail(400, '영문 소문자·숫자·하이픈으로 3~40자를 입력해 주세요.')
  // The centre's own code is left out, so it can submit the address it already has.
  const others = ['A1', 'B2', 'SAE501'].filter((code) => code !== call.center)
  const isTaken = others.some((code) =>
    call.world.rows(homepages, code).rows.some((s) => s.subdomain === name),
  )
  if (isTaken || RESERVED.includes(name)) fail(400, '이미 사용 중인 주소입니다. 다른 이름을 입력해 주세요.')
  return name
}

/** Publishes a version. The previous one is kept, so that it can be restored. */
function replacePublished(call: Call, site: HomepageRow, version: HomepageVersion) {
  // The new values are all worked out before any is assigned, so previous receives the old
  // published version. When the version passed in is site.previous, the two simply swap places,
  // and restoring a second time swaps them back.
  Object.assign(site, {
    previous: site.published,
    previous_published_at: site.published_at,
    published: versionOf(version),
    published_at: call.world.now.toISOString(),
  })
}

/**
 * Each key becomes a route further down. The actions change the site in place and their return
 * values are ignored; the route checks the revision before and raises it after.
 */
const ACTIONS: Record<string, (call: Call, site: HomepageRow) => unknown> = {
  address: (call, site) => (site.subdomain = freeAddress(call, call.body.subdomain)),
  // The site row itself is passed as the version, which means the current draft is what gets
  // published.
  publish(call, site) {
    replacePublished(call, site, site)
    site.status = 'public'
  },
  // Needs a previous version, which show reports as can_restore. The draft and the status stay as
  // they are, so the draft may differ from the published version afterwards.
  restore: (call, site) => replacePublished(call, site, site.previous!),
  unpublish: (_call, site) => (site.status = 'private'),
  reset(call, site) {
    // The status is given last so that it wins over the new version's fields: a reset site is
    // private until it is published again.
    Object.assign(site, newVersion(call.world.rows, call.center), { status: 'private' })
  },
  reorder(call, site) {
    const { kind, ids } = call.body as { kind: HomepageKind; ids: unknown[] }
    // Items take the position their id has in ids. An id that is not listed has index -1 and moves
    // to the front, and ids must have the same type as the items' own, since indexOf compares
    // strictly.
    const items = site.items[kind].toSorted((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))
    // Numbers the items again from 0, so the stored sort_order matches the list order.
    site.items[kind] = items.map((item, sort_order) => ({ ...item, sort_order }))
  },
}

const kindOf = (call: Call) => call.param('kind') as HomepageKind
/**
 * Shared path for adding, editing and deleting items. The callback returns the new list for the
 * kind named in the route, and the raised revision makes clients with older data fail their next
 * checked change.
 */
function changeItems(call: Call, change: (items: HomepageItem[]) => HomepageItem[]) {
  const site = siteOf(call)
  const kind = kindOf(call)
  site.items[kind] = change(site.items[kind])
  site.revision++
  return show(call, site)
}
function addItem(call: Call, values: HomepageItem) {
  // Ids are counted across all kinds, so two items of different kinds do not share one. The 0
  // makes the first id 1 when there are no items.
  const ids = Object.values(siteOf(call).items).flatMap((items) => items.map(({ id }) => Number(id)))
  // The id and the creation time come after the spread, so values sent by the client cannot
  // replace them.
  const added = { ...values, id: Math.max(0, ...ids) + 1, created_at: call.world.now.toISOString() }
  return changeItems(call, (items) => [...items, added])
}
/**
 * The id in the path is text, so both sides are compared as text.
 */
const itemAt = (call: Call) => (item: HomepageItem) => String(item.id) === call.id

/** The centre's own records that the homepage can show. */
const SOURCES: Record<string, (call: Call) => { id: number; fields: Record<string, unknown> }[]> = {
  // The fields are copied into the new homepage item, with the source id kept beside them as a
  // link to the original record.
  programs: (call) =>
    call.rows(lessons).rows.map(({ id, title }) => ({ id, fields: { title, source_lesson: id } })),
  staff: (call) =>
    call.rows(employees).rows.map(({ id, name }) => ({ id, fields: { name, source_staff: id } })),
}
const sourcesOf = (call: Call) => SOURCES[kindOf(call)]!(call)

/**
 * Looks at hidden items as well as visible ones. Ids are compared as text because the one asked
 * for comes from the path.
 */
const isUsed = ({ content, items }: HomepageVersion, id: string) =>
  [
    content.hero_image,
    content.intro_image,
    content.seo_image,
    ...Object.values(items)
      .flat()
      .map((i) => i.image),
  ]
    .map(String)
    .includes(id)

/**
 * The order matters: a new domain starts at the first step, and each check moves it one further.
 */
const DOMAIN_STEPS = ['dns_pending', 'verifying', 'ssl_pending', 'active']

const COUNTS = {
  page_views: 412,
  phone_clicks: 23,
  kakao_clicks: 31,
  inquiry_submits: 9,
  instagram_clicks: 18,
  naver_clicks: 12,
  youtube_clicks: 4,
  external_clicks: 7,
}
/**
 * Fractions of the monthly figures above.
 */
const SHARES: Record<string, number> = { today: 0.06, week: 0.4, month: 1 }

function metrics(call: Call): HomepageMetrics {
  // A missing or unknown period counts as a full month.
  const share = SHARES[call.query.get('period') ?? ''] ?? 1
  // For a week, 412 page views become 164.8 and are rounded to 165.
  const counts = Object.entries(COUNTS).map(([name, count]) => [name, Math.round(count * share)])
  return {
    collection_status: siteOf(call).status === 'public' ? 'active' : 'not_public',
    counts: Object.fromEntries(counts),
    traffic: {
      status: 'active',
      image_delivery: 'storage',
      image_bytes: Math.round(83_400_000 * share),
      data_bytes: Math.round(5_300_000 * share),
      requests: Math.round(18_240 * share),
      limited: Math.round(12 * share),
      synced_at: new Date(call.world.now.getTime() - 40_000).toISOString(),
    },
  }
}

/**
 * Turns markup characters into numeric references, so "<" becomes "&#60;". It is a single pass, so
 * the ampersands it inserts are not replaced again. Null and undefined give an empty text.
 */
const escaped = (text: unknown) =>
  String(text ?? '').replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`)

/** Creates a simple preview of the public page. */
function previewPage(call: Call) {
  // Uses the draft rather than the published version, so changes can be seen before they go live.
  const site = show(call, siteOf(call))
  const { content } = site
  // An id without a matching photo gives no image tag at all.
  const photoOf = (id: unknown) => {
    const asset = site.assets.find((one) => one.id === id)
    return asset ? `<img src="${escaped(asset.url)}" alt="${escaped(asset.alt)}">` : ''
  }
  // Each kind keeps its text in a different field, so the first one that is not null or undefined
  // is shown.
  const list = (kind: HomepageKind) =>
    site[kind]
      .filter(({ is_visible }) => is_visible)
      .map(
        (item) =>
          `<li>${photoOf(item.image)}<b>${escaped(titleOf(item))}</b><p>${escaped(item.description ?? item.body ?? item.answer)}</p></li>`,
      )
      .join('')
  // The keys must equal the section_key values of the site, because sections are looked up by
  // them.
  const parts: Record<string, string> = {
    intro: `${photoOf(content.intro_image)}<h3>${escaped(content.intro_title)}</h3><p>${escaped(content.intro_text)}</p>`,
    program: `<ul>${list('programs')}</ul>`,
    staff: `<ul>${list('staff')}</ul>`,
    gallery: `<ul>${list('gallery')}</ul>`,
    faq: `<ul>${list('faqs')}</ul>`,
    news: `<ul>${list('news')}</ul>`,
    video: `<ul>${list('videos')}</ul>`,
    location: `<p>${escaped(content.address)} ${escaped(content.address_detail)}</p><p>${escaped(content.hours)}</p>`,
    contact: `<p>${escaped(content.phone)}</p>`,
  }
  // Keeps the site's section order and skips hidden sections and those without a part above.
  const sections = site.sections
    .filter(({ is_visible, section_key }) => is_visible && parts[section_key])
    .map(({ section_key: key }) => {
      // An empty custom title falls back to the standard label as well.
      const title = content.section_titles?.[key] || homepageSectionLabels[key]
      return `<section><h2>${escaped(title)}</h2>${parts[key]}</section>`
    })
  const style = `body{margin:0;font:16px/1.7 sans-serif;color:#222;word-break:keep-all}header{background:${escaped(content.primary_color)};color:#fff;padding:3rem 1.5rem}section{max-width:56rem;margin:auto;padding:1.5rem}img{width:100%;max-height:20rem;object-fit:cover;border-radius:12px}ul{display:grid;gap:1rem;grid-template-columns:repeat(auto-fill,minmax(15rem,1fr));list-style:none;padding:0}p{white-space:pre-line}`
  // The script at the end tells the embedding window that the page has been parsed up to there.
  return `<!doctype html><html lang="ko"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${escaped(content.center_name)}</title><style>${style}</style><header><h1>${escaped(content.center_name)}</h1><p>${escaped(content.tagline)}</p></header><section>${photoOf(content.hero_image)}<p>${escaped(content.description)}</p></section>${sections.join('')}<script>parent.postMessage({ type: 'orvena-homepage-preview-ready' }, '*')</script></html>`
}

const routes: Subsystem = (on) => {
  on('GET /homepage/status/', (call): HomepageStatus => {
    const site = call.rows(homepages).rows[0]
    return {
      enabled: usageOf(call).enabled,
      has_site: !!site,
      site_status: site?.status ?? 'private',
      base_domain: BASE_DOMAIN,
      colors: COLOR_SKINS.map(({ color }) => color),
      domain_ready: true,
      cname_target: CNAME_TARGET,
    }
  })
  // Answers with the cleaned-up address, or fails with the same messages as saving it would.
  on('GET /homepage/address-check/', (call) => ({ subdomain: freeAddress(call, call.query.get('value')) }))

  on('GET /homepage/site/', (call) => show(call, siteOf(call)))
  on('POST /homepage/site/', (call) => {
    const { rows } = call.rows(homepages)
    // A centre has at most one homepage.
    if (rows.length) fail(409, {})
    // Checked before anything is stored, so a refused address leaves no half-made site.
    const subdomain = freeAddress(call, call.body.subdomain)
    const made = { id: 1, revision: 1, status: 'private' as const, subdomain, assets: [], domain: null }
    rows.push({ ...made, ...newVersion(call.world.rows, call.center) })
    usageOf(call).enabled = true
    return show(call, rows[0]!)
  })
  on('PATCH /homepage/site/', (call) => {
    const site = current(call)
    const { content, sections } = call.body
    // Both parts are replaced as a whole, so the client must send both: a missing one would
    // overwrite the stored value with undefined.
    Object.assign(site, { content, sections, revision: site.revision + 1 })
    return show(call, site)
  })
  on('POST /homepage/site/preview/', (call) => {
    const id = call.world.uuid()
    const bytes = new TextEncoder().encode(previewPage(call))
    // The page is stored as a file under a new id, so each preview has its own address.
    call.world.files.set(id, { bytes, type: 'text/html; charset=utf-8', name: 'preview.html' })
    return { url: call.fileUrl(id) }
  })
  for (const [name, act] of Object.entries(ACTIONS))
    on(`POST /homepage/site/${name}/`, (call) => {
      // The revision is checked before the action and raised only after it. An action that fails,
      // such as a taken address, leaves the number unchanged.
      const site = current(call)
      act(call, site)
      site.revision++
      return show(call, site)
    })

  on('POST /homepage/items/{kind}/', (call) => addItem(call, call.body))
  // The id is set last so that the body cannot change it. Fields missing from the body keep their
  // values.
  on('PATCH /homepage/items/{kind}/{id}/', (call) =>
    changeItems(call, (items) =>
      items.map((item) => (itemAt(call)(item) ? { ...item, ...call.body, id: item.id } : item)),
    ),
  )
  on('DELETE /homepage/items/{kind}/{id}/', (call) =>
    changeItems(call, (items) => items.filter((item) => !itemAt(call)(item))),
  )
  // Programs have a title and staff have a name, so one of the two is undefined in each entry.
  on('GET /homepage/import/{kind}/', (call) =>
    sourcesOf(call).map(({ id, fields: { title, name } }) => ({ id, title, name })),
  )
  on('POST /homepage/import/{kind}/', (call) => {
    const source = found(sourcesOf(call).find(({ id }) => id === call.body.source_id))
    const { fields } = homepageCollections[kindOf(call)]
    // Gives every field of the kind a blank value by type, so an imported item has the same shape
    // as one filled in by hand.
    const empty = fields.map(({ key, type }) => [
      key,
      type === 'image' ? null : type === 'checkbox' ? false : '',
    ])
    // Positions start at 0, so the current length places the new item last.
    const { length } = siteOf(call).items[kindOf(call)]
    // The source's fields overwrite the blanks. The item starts hidden, so importing alone does
    // not show it on the page.
    return addItem(call, {
      ...Object.fromEntries(empty),
      ...source.fields,
      is_visible: false,
      sort_order: length,
    })
  })

  on('POST /homepage/assets/', async (call) => {
    const site = siteOf(call)
    const photo_limit = PHOTO_LIMIT
    if (site.assets.length >= photo_limit) fail(400, { detail: '사진을 더 추가할 수 없습니다.', photo_limit })
    const given = call.body.file as File
    const url = call.world.uuid()
    const bytes = new Uint8Array(await given.arrayBuffer())
    // Stored under the same key that the asset gets as url, so shownAsset finds the upload and
    // does not draw a sample.
    call.world.files.set(url, { bytes, type: given.type, name: given.name })
    const id = Math.max(0, ...site.assets.map((asset) => Number(asset.id))) + 1
    site.assets.push({ id, url, alt: call.body.alt })
    return { ...shownAsset(call, site.assets.at(-1)!), photo_limit }
  })
  on('DELETE /homepage/assets/{id}/', (call) => {
    const site = siteOf(call)
    // The draft, the published version and the previous one all count, because a restore can bring
    // the previous one back with its photos.
    if ([site, site.published, site.previous].some((version) => version && isUsed(version, call.id)))
      fail(400, '사용 중인 사진입니다. 사진을 사용하는 곳에서 먼저 해제해 주세요.')
    site.assets = site.assets.filter(({ id }) => String(id) !== call.id)
  })

  on('POST /homepage/domain/', (call) => {
    const hostname = String(call.body.hostname).trim().toLowerCase()
    if (!/^[a-z\d-]+(\.[a-z\d-]+){2,}$/.test(hostname))
      fail(400, 'www처럼 앞 이름이 있는 도메인 주소를 입력해 주세요.')
    // Replaces any domain connected before and starts again at the first step.
    siteOf(call).domain = {
      hostname,
      status: DOMAIN_STEPS[0]!,
      validation_records: [{ txt_name: `_verify.${hostname}`, txt_value: 'orvena-7f3a91c2d4' }],
      last_error: '',
      checked_at: null,
    }
  })
  on('PATCH /homepage/domain/', (call) => {
    const domain = siteOf(call).domain ?? fail(404, '연결된 도메인이 없습니다.')
    // Stops at the last step: from index 3 the next would be 4, which is capped to 3, so an active
    // domain stays active.
    const step = Math.min(DOMAIN_STEPS.indexOf(domain.status) + 1, DOMAIN_STEPS.length - 1)
    Object.assign(domain, { status: DOMAIN_STEPS[step], checked_at: call.world.now.toISOString() })
  })
  // The void discards the assigned null, so the route returns nothing.
  on('DELETE /homepage/domain/', (call) => void (siteOf(call).domain = null))
  on('GET /homepage/metrics/', metrics)
}
export default routes
