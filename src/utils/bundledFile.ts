/** The address of a file that comes with the bundle, which may lie in a folder of its host. */
export const bundledFile = (path: string) =>
  path.startsWith('/') ? import.meta.env.BASE_URL + path.slice(1) : path
