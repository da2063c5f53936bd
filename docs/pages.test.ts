import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'

const FOLDERS = ['src', 'shop', 'local-server', 'tests', 'e2e', 'scripts', 'docs/examples']
const PAGES = ['README.md', 'docs/screens.md', 'docs/records.md', 'docs/extensions.md', 'docs/design.md']
const files = FOLDERS.flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)),
)
const code = files
  .filter((name) => /\.(ts|vue|mjs|css)$/.test(name))
  .map((name) => readFileSync(name, 'utf8'))
const known = new Set([...files, ...code].join(' ').match(/\w+/g))
/** Tells whether a table row gives a screen as its example that uses none of the pieces in the row. */
function isFalseExample(row: string) {
  const [, before, file] = /^(\|.+)\| `([\w/.-]+\.(?:vue|ts))` \|$/.exec(row) ?? []
  const names = before?.match(/(?<=`)\w+(?=`)/g)
  const screen = files.find((name) => name.endsWith(`/${file}`)) ?? file
  return !!names && !names.some((name) => readFileSync(screen!, 'utf8').includes(name))
}
/** Tells whether a path or name belongs to one of the examples, whose files aren't in the product's folders. */
const isOfExample = (path: string) => /lost-?item|trips/i.test(path)

it.each(PAGES)('%s names only files and pieces that exist', (page) => {
  const text = readFileSync(page, 'utf8')
  const links = [...text.matchAll(/\]\((?!http)([^)#]+)/g)].map(([, link]) => join(dirname(page), link!))
  const spans = [...text.matchAll(/`([^`\n]+)`/g)].map(([, span]) => span!)
  const paths = spans.filter((span) =>
    /^(src|shop|local-server|tests|e2e|scripts|docs)\/[\w./-]*$/.test(span),
  )
  const names = spans.flatMap((span) => span.match(/\b\w*[a-z][A-Z]\w*/g) ?? [])
  expect(links.length + paths.length).toBeGreaterThan(5)
  const missing = [...links, ...paths.filter((path) => !isOfExample(path))].filter(
    (path) => !existsSync(path),
  )
  expect(missing).toEqual([])
  expect(text.split('\n').filter(isFalseExample)).toEqual([])
  expect(names.filter((name) => !isOfExample(name) && !known.has(name))).toEqual([])
})
