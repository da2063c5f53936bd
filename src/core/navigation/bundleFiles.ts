type Load<Module> = () => Promise<Module>

/**
 * Returns a function that imports files of the bundle. Some browsers remember a failed file until the page
 * is loaded again, so another attempt requests it under a new address. Write `import()` inside the loader:
 * its source text identifies it.
 * `home` is the address of any file of the bundle: all of them are in one folder.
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
 * Returns the file that a loader imports. It is read from the loader's source text, because not every browser
 * names the file in its error. `undefined` if the file holds several modules and the loader picks one.
 */
const importedFile = (loader: Load<unknown>) =>
  /\bimport\(\s*["'`](\.\/[\w-]+\.js)["'`]\)(?!\.)/.exec(String(loader))?.[1]

export const importFrom = createImporter(import.meta.url, (address) => import(/* @vite-ignore */ address))
