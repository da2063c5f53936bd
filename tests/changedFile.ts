/** What browsers give of a file that was saved anew after somebody had chosen it: its name and size, but none of its contents. */
export function changeFile<Chosen extends File>(file: Chosen): Chosen {
  const arrayBuffer = () => Promise.reject(new DOMException('The file was changed', 'NotReadableError'))
  return Object.assign(file, { arrayBuffer, slice: () => ({ arrayBuffer }) })
}
