import type { BrowserContext } from '@playwright/test'

/**
 * Records the requests of a test and the texts of its pages. They are printed if the test fails, since a rare failure may not
 * happen again.
 */
export function keepJournal(context: BrowserContext) {
  const lines: string[] = []
  const begun = Date.now()
  const note = (text: string) => lines.push(`${((Date.now() - begun) / 1000).toFixed(2)} ${text}`)
  const pathOf = (address: string) => new URL(address).pathname
  const isData = (address: string) => pathOf(address).startsWith('/api/')
  context.on('request', (request) => {
    if (isData(request.url())) note(`> ${request.method()} ${pathOf(request.url())}`)
  })
  context.on('response', (response) => {
    if (isData(response.url()) || !response.ok()) note(`< ${response.status()} ${pathOf(response.url())}`)
  })
  context.on('requestfailed', (request) => note(`x ${pathOf(request.url())} ${request.failure()?.errorText}`))
  context.on('weberror', (failure) => note(`error ${failure.error()}`))
  context.on('console', (message) => {
    if (['error', 'warning'].includes(message.type())) note(`${message.type()} ${message.text()}`)
  })

  return async () => {
    const pages = context.pages().map(async (page) => {
      const shown = await page
        .locator('body')
        .ariaSnapshot({ timeout: 5_000 })
        .catch((reason) => `no picture: ${reason}`)
      return `${page.url()}\n${shown}`
    })
    return [...lines.slice(-80), ...(await Promise.all(pages))].join('\n')
  }
}
