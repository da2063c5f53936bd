import type { Page } from '@playwright/test'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'

/** Removes white space, because paper breaks lines in other places. */
export const bare = (text: string) => text.replace(/\s/g, '')

/** The default margins of browsers. They make a portrait sheet narrower than a tablet. */
const margin = { top: '1cm', right: '1cm', bottom: '1cm', left: '1cm' }

/** Prints the page and returns the text of each sheet, without text beyond its edges. */
export async function print(page: Page, landscape = false) {
  const data = new Uint8Array(await page.pdf({ format: 'A4', margin, landscape }))
  const pdf = await getDocument({ data }).promise
  const sheets = Array.from({ length: pdf.numPages }, async (_, at) => {
    const sheet = await pdf.getPage(at + 1)
    const [, , width, height] = sheet.view as [number, number, number, number]
    const { items } = await sheet.getTextContent()
    const words = items.filter((item) => 'str' in item)
    const isSeen = ([left, bottom]: number[], length: number) =>
      left! >= 0 && left! + length <= width && bottom! >= 0 && bottom! <= height
    return bare(
      words
        .filter((word) => isSeen(word.transform.slice(4), word.width))
        .map(({ str }) => str)
        .join(''),
    )
  })
  return Promise.all(sheets)
}
