import { importFrom } from './bundleFiles'

/** Whether the server responds to the address of a page. */
export const isReachable = (address: string) =>
  fetch(address, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/**
 * Reloads the page if the server can be reached. Needed after a second failure in a row: Firefox and Safari
 * remember every failed file, also those that several screens share, until the page is loaded again. People
 * with unsaved text are asked first.
 */
export async function openPageAnew() {
  if (await isReachable(location.href)) location.reload()
}

const failed = new Set<string>()

/**
 * Imports code that a click needs; reloads the page after a second failure. Write `import()` inside the
 * loader: its source text identifies it.
 */
export async function importOnPress<Module>(loader: () => Promise<Module>) {
  try {
    return await importFrom(loader)
  } catch (error) {
    if (failed.has(String(loader))) await openPageAnew()
    failed.add(String(loader))
    throw error
  }
}
