/** Creates a minimal page that replaces an outside service. Its links lead back to the client. */
export function outsidePage(title: string, text: string, links: Record<string, string>) {
  const buttons = Object.entries(links)
    .map(([label, address]) => `<p><a href="${address}">${label}</a></p>`)
    .join('')
  const style = 'body { font: 16px/1.6 sans-serif; max-width: 30rem; margin: 4rem auto; padding: 0 1rem }'
  return new Response(
    `<!doctype html><html lang="ko"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title><style>${style}</style><h1>${title}</h1><p>${text}</p>${buttons}`,
    { headers: { 'Content-Type': 'text/html; charset=utf-8' } },
  )
}
