export interface PdfSource {
  id: string
  kind: 'pdf' | 'image'
  /** The PDF, or the photo as a JPEG. */
  bytes: Uint8Array<ArrayBuffer>
  /** Width of a photo in pixels. */
  width?: number
  height?: number
}
export interface PdfPageEntry {
  id: string
  sourceId: string
  /** Page index in the source, from 0. Always 0 for a photo. */
  index: number
  /** Clockwise quarter turns to add. */
  rotation: number
  selected: boolean
}
export type PdfWorkerRequest =
  | { type: 'inspect'; bytes: Uint8Array<ArrayBuffer> }
  | { type: 'build'; sources: PdfSource[]; pages: PdfPageEntry[] }

export interface PdfProgress {
  done: number
  total: number
}
export type PdfWorkerReply = {
  progress?: PdfProgress
  result?: { count: number } | Uint8Array<ArrayBuffer>
  error?: string
}
