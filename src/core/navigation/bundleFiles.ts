type Load<Module> = () => Promise<Module>

/**
 * Imports files of the bundle. Some browsers remember for as long as a page stands that a file could not be fetched, so another
 * try asks for the same file under a new address. A loader holds the import itself, which tells it from all others.
 * `home` is the address of any file of the bundle: all of them lie in one folder.
 */
export function createImporter(home: string, importFile: (address: string) => Promise<unknown>) {
  const failed = new Set<string>()
  return async function importFrom<Module>(loader: Load<Module>): Promise<Module> {
    const file = failed.has(String(loader)) && importedFile(loader)
    try {
      return await (file
        ? (importFile(`${new URL(file, home).href}?retry=${Date.now()}`) as Promise<Module>)
        : loader())
    } catch (error) {
      failed.add(String(loader))
      throw error
    }
  }
}

/**
 * Read from the loader's code, because every browser says something else about a failure, or nothing. Undefined for a file that
 * holds several modules, of which the loader picks one.
 */
const importedFile = (loader: Load<unknown>) =>
  /\bimport\(\s*["'`](\.\/[\w-]+\.js)["'`]\)(?!\.)/.exec(String(loader))?.[1]

export const importFrom = createImporter(import.meta.url, (address) => import(/* @vite-ignore */ address))
