/**
 * Makes a chosen file behave like one that was saved again since: browsers still know its name and size, but can't read its
 * content.
 */
export function changeFile<Chosen extends File>(file: Chosen): Chosen {
  const arrayBuffer = () => Promise.reject(new DOMException('The file was changed', 'NotReadableError'))
  return Object.assign(file, { arrayBuffer, slice: () => ({ arrayBuffer }) })
}
