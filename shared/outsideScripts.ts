/** Returns the address of Google's script, which contains the dialog for choosing a Drive folder. */
export const googleApiScript = (chosen?: string) => chosen || 'https://apis.google.com/js/api.js'
/** Returns the address of the script that checks whether an inquiry is sent by a person. */
export const turnstileScript = (chosen?: string) =>
  chosen || 'https://challenges.cloudflare.com/turnstile/v0/api.js'

/**
 * Returns the addresses of all scripts that the client's pages load from other services. The content policy
 * forbids any others. The script that measures visits isn't listed, because it runs in a page of its own.
 */
export const outsideScripts = (env: Record<string, string | undefined>) => [
  googleApiScript(env.VITE_GOOGLE_API_SCRIPT),
  // Needed even without a site key, because private networks use a test key. The desktop and phone
  // applications have no form for inquiries.
  ...(env.VITE_BUILD_TARGET ? [] : [turnstileScript(env.VITE_TURNSTILE_SCRIPT)]),
]
