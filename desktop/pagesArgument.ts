const NAME = '--orvena-pages='

/** Returns the argument that tells the page bridge from which address the client's pages are loaded. */
export const pagesArgument = (start: string) => NAME + new URL('/', start).href

/** Whether the page belongs to the client. Other pages get no access to the desktop application. */
export function isOwnPage(processArguments: string[], address: string): boolean {
  const pages = processArguments.find((argument) => argument.startsWith(NAME))?.slice(NAME.length)
  return pages !== undefined && address.startsWith(pages)
}
