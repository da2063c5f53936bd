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

/** What the renderer asks for its files; a missing one must fail, never end as a blank page. */
export class PdfAssetLoader {
  async fetch({ kind, filename }: { kind: string; filename: string }) {
    const address = files[`/node_modules/pdfjs-dist/${FOLDERS[kind]}/${filename}`]
    const response = address ? await fetch(address) : undefined
    if (!response?.ok) throw new Error('PDF resource unavailable')
    return new Uint8Array(await response.arrayBuffer())
  }
}
