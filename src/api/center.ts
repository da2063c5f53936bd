/** Options of a call that belongs to a certain centre, whichever centre is on screen when it is sent. */
export const inCenter = (center: string | undefined, signal?: AbortSignal) => ({
  ...(center && { headers: { 'X-Center-Code': center } }),
  signal,
})
