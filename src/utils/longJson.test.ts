/*
 * Checks that an answer read in pieces equals the one that was sent, that reading makes pauses,
 * and that a cut-off answer fails. The rows are made to be hard to split.
 */
import { expect, it, vi } from 'vitest'
import { readLongJson } from './longJson'

const filling = '가'.repeat(120)
/**
 * Brackets, commas, quotes and backslashes within texts, and nested lists, must not be taken for
 * the end of a row.
 */
const rows = Array.from({ length: 6000 }, (_, id) => ({
  id,
  name: ['김하늘', '대괄호 ] 와 } 중괄호', '따옴표 " 와 \\', 'a,b,[{'][id % 4],
  tags: id % 3 ? [] : [{ name: filling, parts: [[id], []] }],
  note: filling,
}))

/** Returns a stream whose pieces end anywhere, even within a letter. */
function streamOf(text: string, size = 65_537) {
  const bytes = new TextEncoder().encode(text)
  let at = 0
  return new ReadableStream<Uint8Array>({
    pull(controller) {
      if (at >= bytes.length) controller.close()
      else controller.enqueue(bytes.slice(at, (at += size)))
    },
  })
}

it.each([
  ['a long list', { count: 6000, page: 1, results: rows, next: null }],
  ['rows before everything else', { results: rows, page_size: -1, extra: { results: [1] } }],
  ['another shape', { groups: [{ results: rows }], results: rows }],
  ['a bare list', rows],
  ['a short list', { count: 0, results: [] }],
  ['another name', { token: 'a', count: 6000, rows }],
])('reads %s like any other answer', async (_, answer) => {
  expect(await readLongJson(streamOf(JSON.stringify(answer)))).toEqual(answer)
  // Indented JSON puts whitespace around the separators, and the smaller pieces end at other
  // places.
  expect(await readLongJson(streamOf(JSON.stringify(answer, null, 1), 4099))).toEqual(answer)
})

it('lets other tasks run in between', async () => {
  let clock = 0
  // Each look at the clock adds 20 milliseconds, more than a step may take, so reading pauses
  // after every piece.
  vi.spyOn(performance, 'now').mockImplementation(() => (clock += 20))
  let turns = 0
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => {
    turns++
    port2.postMessage(null)
  }
  port2.postMessage(null)
  await readLongJson(streamOf(JSON.stringify({ results: rows })))
  // Ends the exchange of messages, which would otherwise go on by itself.
  port1.close()
  expect(turns).toBeGreaterThan(5)
})

it('refuses a broken answer', async () => {
  // The cut removes the closing brackets and part of the last note.
  await expect(readLongJson(streamOf(JSON.stringify({ results: rows }).slice(0, -40)))).rejects.toThrow(
    SyntaxError,
  )
})
