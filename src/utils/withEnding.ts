/** Returns a name with an ending. The name is shortened if both don't fit into the field. */
export const withEnding = (name: string, ending: string, most = 100) =>
  name.slice(0, most - ending.length) + ending
