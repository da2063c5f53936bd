/** What is there of these, as one line: "초등부 · 월·수 16:00". Where it breaks, the dot goes with what follows it. */
export const joined = (...parts: (string | number | false | null | undefined)[]) =>
  parts.filter(Boolean).join(' ·\u00a0')
