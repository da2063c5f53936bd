/*
 * Tests which tooltip text, if any, an element gets. Each row gives a piece of HTML and the text
 * expected for its innermost button, cell or paragraph; `undefined` means no tooltip, for instance
 * because the text is already visible. Layout is replaced by mocks, since visibility and cutting
 * off are read from measured sizes.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { resolveTooltipTarget } from './tooltipTarget'

// The test page has no layout: treat every text as visible, and elements with `data-cut` as cut off.
beforeEach(() => {
  vi.spyOn(Range.prototype, 'getClientRects').mockReturnValue([
    { width: 20, height: 16 },
  ] as unknown as DOMRectList)
  // With a client width of 0, a scroll width of 90 counts as cut off and 0 doesn't.
  vi.spyOn(Element.prototype, 'scrollWidth', 'get').mockImplementation(function (this: Element) {
    return this.hasAttribute('data-cut') ? 90 : 0
  })
})

it.each([
  ['<button aria-label="닫기"><svg><text>x</text></svg></button>', '닫기'],
  ['<button aria-label="추가">+</button>', '추가'],
  ['<button aria-label="저장">저장</button>', undefined],
  ['<button aria-label="저장" aria-expanded="true"></button>', undefined],
  ['<button aria-label="저장" disabled></button>', undefined],
  ['<button data-tooltip="이름을 먼저 입력해 주세요." disabled>저장</button>', '이름을 먼저 입력해 주세요.'],
  ['<td data-tooltip="강나연">강나연</td>', undefined],
  ['<td data-tooltip="강나연"><span class="truncate" data-cut>강나연</span></td>', '강나연'],
  ['<td data-tooltip="강나연" data-cut>강나연</td>', '강나연'],
  ['<div data-tooltip-disabled><button aria-label="닫기"></button></div>', undefined],
  ['<div role="dialog"><button aria-label="닫기" data-slot="close"></button></div>', undefined],
  ['<label><button role="radio" aria-label="카드"></button><span>카드</span></label>', undefined],
  ['<button role="switch" aria-label="알림"></button>', '알림'],
  ['<p>글</p>', undefined],
])('%s → %s', (html, text) => {
  // The HTML parser drops a `td` tag inside a `div`, so cells need a row around them.
  const holder = document.createElement(html.startsWith('<td') ? 'tr' : 'div')
  holder.innerHTML = html
  document.body.append(holder)
  const innermost = [...holder.querySelectorAll('button, td, p')].at(-1)!
  // Passes the first child where there is one, often a text node, to cover the step up to its
  // element.
  expect(resolveTooltipTarget(innermost.firstChild ?? innermost)?.text).toBe(text)
  holder.remove()
})
