/** Identifies a chosen file without reading it. */
export const fileMark = (file: File | null | undefined) =>
  file ? [file.name.normalize(), file.size, file.lastModified].join(' ') : ''
