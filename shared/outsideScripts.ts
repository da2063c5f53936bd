/** Brings the dialog for choosing a Drive folder. */
export const googleApiScript = (chosen?: string) => chosen || 'https://apis.google.com/js/api.js'
/** Tells people from machines before an inquiry. */
export const turnstileScript = (chosen?: string) =>
  chosen || 'https://challenges.cloudflare.com/turnstile/v0/api.js'

/** The scripts that the client's pages fetch from other services; the one that measures visits has a page of its own. The content policy of its pages lets no others in. */
export const outsideScripts = (env: Record<string, string | undefined>) => [
  googleApiScript(env.VITE_GOOGLE_API_SCRIPT),
  // Also without a site key: on private networks a test key takes its place. The applications have no inquiry of their own.
  ...(env.VITE_BUILD_TARGET ? [] : [turnstileScript(env.VITE_TURNSTILE_SCRIPT)]),
]
