const LARGEST_BODY = 65_536
const LONGEST_ANSWER = 2_000
const MOST_VALUES = 500
const DEEPEST_LEVEL = 10
const DEFAULT_SENTENCE = '요청을 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.'

const HTML_TYPE = /text\/html|application\/xhtml\+xml/i
const MARKUP =
  /<(!doctype\b|!--|\/?[a-z][a-z\d:-]*(\s|\/?>))|&lt;(!doctype|\/?(html|head|body|script|style))/i

const CONTROL_CHARACTER = /[\0-\x08\x0b\x0c\x0e-\x1f]/

interface FailedAnswer {
  status?: number
  headers?: unknown
  data?: unknown
}
const answerOf = (error: unknown) =>
  (error as { response?: FailedAnswer } | null | undefined)?.response ?? undefined
const isStructured = (value: unknown): value is object => typeof value === 'object' && value !== null

/**
 * Returns a message for a failed request: the server's text if it is short and plain, else `fallback`. If one part of the text is
 * unsuitable, none of it is shown. Never throws.
 */
export async function errorMessage(error: unknown, fallback = DEFAULT_SENTENCE): Promise<string> {
  try {
    const answer = answerOf(error)
    if (HTML_TYPE.test(contentType(answer?.headers))) return fallback
    const body = parseBody(await readBody(answer?.data))
    if (!isStructured(body)) return fallback
    const { detail, message } = body as { detail?: unknown; message?: unknown }
    const text = collectTexts(detail || message || body)?.join(' ') ?? ''
    return (answer?.status ?? 0) < 500 || isKoreanSentence(text) ? text || fallback : fallback
  } catch {
    return fallback
  }
}

/** Returns a response body that is a single plain sentence, or '' for pages, markup and everything else. Never throws. */
export async function bodySentence(error: unknown): Promise<string> {
  const answer = answerOf(error)
  if (typeof answer?.data !== 'string') return ''
  return errorMessage({ response: { ...answer, data: { detail: answer.data } } }, '')
}

/** A server error may contain internal details. A single line that is mostly Korean was written for users. */
function isKoreanSentence(text: string) {
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0
  return !text.includes('\n') && count(/[가-힣]/g) > count(/[a-z]/gi)
}

export function contentType(headers: unknown): string {
  if (!isStructured(headers)) return ''
  const { get } = headers as { get?: unknown }
  const value =
    typeof get === 'function'
      ? get.call(headers, 'content-type')
      : Object.entries(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1]
  return String(value ?? '')
}

async function readBody(data: unknown) {
  if (!(data instanceof Blob)) return data
  return data.size > LARGEST_BODY || HTML_TYPE.test(data.type) ? undefined : data.text()
}

function parseBody(body: unknown): unknown {
  if (typeof body !== 'string') return body
  return body.length > LARGEST_BODY || MARKUP.test(body) ? undefined : JSON.parse(body)
}

/** Returns all texts within a value in their order, or `undefined` if one of them can't be shown. */
function collectTexts(start: unknown): string[] | undefined {
  const texts: string[] = []
  const path = new Set<object>()
  let visits = 0
  let length = 0
  return visit(start, 0) ? texts : undefined

  function visit(value: unknown, level: number): boolean {
    if (++visits > MOST_VALUES || level > DEEPEST_LEVEL) return false
    if (typeof value === 'string') return take(value.trim())
    if (!isStructured(value)) return true
    if (path.has(value)) return false
    path.add(value)
    const allFit = Object.values(value).every((inner) => visit(inner, level + 1))
    path.delete(value)
    return allFit
  }

  function take(text: string) {
    length += text.length
    if (text) texts.push(text)
    return length <= LONGEST_ANSWER && !MARKUP.test(text) && !CONTROL_CHARACTER.test(text)
  }
}
