import { onScopeDispose } from 'vue'

/** Calls back whenever somebody comes back to this page from another window or tab; one return may call twice. */
export function onPageReturn(returned: () => unknown) {
  const listeners = new AbortController()
  const comeBack = () => document.hidden || returned()
  window.addEventListener('focus', comeBack, { signal: listeners.signal })
  document.addEventListener('visibilitychange', comeBack, { signal: listeners.signal })
  onScopeDispose(() => listeners.abort())
}
