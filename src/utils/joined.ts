/** What is there of these, as one line: "초등부 · 월·수 16:00". */
export const joined = (...parts: (string | number | false | null | undefined)[]) =>
  parts.filter(Boolean).join(' · ')
