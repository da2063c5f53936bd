/** Tells one chosen file from another, where its bytes needn't be read. */
export const fileMark = (file: File | null | undefined) =>
  file ? [file.name.normalize(), file.size, file.lastModified].join(' ') : ''
