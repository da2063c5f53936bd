import { importFrom } from './bundleFiles'

/** Whether the server answers for a page at all. */
export const isReachable = (address: string) =>
  fetch(address, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/**
 * For a second failure in a row: once the connection is back, only a page opened anew helps. Firefox and Safari remember of each
 * file that it could not be fetched, also of those that several screens share. Whoever has unsaved text is asked first.
 */
export async function openPageAnew() {
  if (await isReachable(location.href)) location.reload()
}

const failed = new Set<string>()

/** Imports what somebody has pressed a button for, by the same rule. The loader holds the import itself. */
export async function importOnPress<Module>(loader: () => Promise<Module>) {
  try {
    return await importFrom(loader)
  } catch (error) {
    if (failed.has(String(loader))) await openPageAnew()
    failed.add(String(loader))
    throw error
  }
}
