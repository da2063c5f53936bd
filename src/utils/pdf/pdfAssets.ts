import { createLoadCache } from '../loadCache'

/** Character maps, standard fonts and decoders of the renderer, which ship with the client. */
const files = import.meta.glob<string>(
  [
    '/node_modules/pdfjs-dist/cmaps/*.bcmap',
    '/node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '/node_modules/pdfjs-dist/wasm/*.{wasm,js}',
  ],
  { query: '?url', import: 'default', eager: true },
)
const FOLDERS: Record<string, string> = {
  cMapUrl: 'cmaps',
  standardFontDataUrl: 'standard_fonts',
  wasmUrl: 'wasm',
}

const cache = createLoadCache<Uint8Array<ArrayBuffer>>({
  lifetime: Infinity,
  limit: Object.keys(files).length,
})
const load = (path: string) =>
  cache.get(path, async () => {
    const response = files[path] ? await fetch(files[path]) : undefined
    if (!response?.ok) throw new Error('PDF resource unavailable')
    return new Uint8Array(await response.arrayBuffer())
  })

/**
 * Creates the file loader of one document. Without a character map, font or decoder the renderer leaves a page blank and reports
 * success, so `missing` records the files that couldn't be loaded.
 */
export function createPdfAssets() {
  const missing = new Set<string>()
  class Loader {
    async fetch({ kind, filename }: { kind: string; filename: string }) {
      try {
        return (await load(`/node_modules/pdfjs-dist/${FOLDERS[kind]}/${filename}`)).slice()
      } catch (cause) {
        missing.add(filename)
        throw cause
      }
    }
  }
  return { Loader, missing }
}

/** Matches the files that most PDFs need: those for Korean text and pictures, and two fonts that devices can't replace. */
const USUAL = /\/((Uni)?KS|Adobe-Korea|FoxitSymbol|FoxitDingbats)|\.wasm$/

/** Loads the files that ordinary documents need, so that these can be opened without a network. */
export const keepUsualAssets = () =>
  Promise.all(
    Object.keys(files)
      .filter((path) => USUAL.test(path))
      .map(load),
  )
