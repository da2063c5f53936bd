/** Returns the address of a file in the bundle, which may be in a subfolder of its host. */
export const bundledFile = (path: string) =>
  path.startsWith('/') ? import.meta.env.BASE_URL + path.slice(1) : path
