import type { BracketRound } from './records'

/** Width of a match on the board. All sizes in this file are in pixels. */
export const CARD_WIDTH = 224
const GAP = 32
const COLUMN = CARD_WIDTH + GAP
const TITLES = 36
const FIRST_DISTANCE = 120
const CARD_TOP = 46

const centre = (round: number, index: number) => TITLES + (index + 0.5) * 2 ** round * FIRST_DISTANCE

export function layOutBracket(rounds: BracketRound[]) {
  return {
    width: COLUMN * rounds.length - GAP,
    height: FIRST_DISTANCE * Math.max(1, rounds[0]?.matches.length ?? 0) + TITLES,
    columns: rounds.map(({ name, matches }, round) => ({
      name,
      left: COLUMN * round,
      cards: matches.map((match, index) => ({ match, index, top: centre(round, index) - CARD_TOP })),
    })),
    /** Lines from each match to the winner's next one. */
    lines: rounds.slice(0, -1).flatMap(({ matches }, round) => {
      const from = COLUMN * round + CARD_WIDTH
      return matches.map(
        (_, index) =>
          `M${from} ${centre(round, index)}H${from + GAP / 2}V${centre(round + 1, Math.floor(index / 2))}H${from + GAP}`,
      )
    }),
  }
}
