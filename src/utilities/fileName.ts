const UNSAFE = /[<>:"/\\|?*\u0000-\u001f]/g

/** A name that every system can store: unsafe characters become "_"; nothing left gives the fallback. */
export const safeFileName = (text: string, { limit, fallback }: { limit: number; fallback: string }) =>
  text
    .replace(UNSAFE, '_')
    .replace(/[.\s]+$/, '')
    .slice(0, limit) || fallback
