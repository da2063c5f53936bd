/** Joins the parts that aren't empty: "초등부 · 월·수 16:00". A line can only break before the dot. */
export const joined = (...parts: (string | number | false | null | undefined)[]) =>
  parts.filter(Boolean).join(' ·\u00a0')
