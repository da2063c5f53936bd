/** A name with something behind it, no longer than its field allows. */
export const withEnding = (name: string, ending: string, most = 100) =>
  name.slice(0, most - ending.length) + ending
