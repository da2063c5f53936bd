const UNSAFE = /[<>:"/\\|?*\u0000-\u001f]/g

/** Returns a file name that is valid on every system: unsafe characters become "_", and an empty result becomes `fallback`. */
export const safeFileName = (text: string, { limit, fallback }: { limit: number; fallback: string }) =>
  text
    .replace(UNSAFE, '_')
    .replace(/[.\s]+$/, '')
    .slice(0, limit) || fallback
