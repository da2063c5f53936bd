import type { Plugin } from 'vite'
import { outsideScripts } from '../shared/outsideScripts.ts'

/**
 * Returns a policy that allows scripts only from the client and from the services in its settings, and forbids plug-ins and
 * foreign base addresses.
 */
function writePolicy(env: Record<string, string>) {
  const origins = outsideScripts(env).map((address) => new URL(address).origin)
  return [
    // The PDF viewer decodes images with WebAssembly.
    ['script-src', "'self'", "'wasm-unsafe-eval'", ...origins],
    ['worker-src', "'self'", 'blob:'],
    ['object-src', "'none'"],
    ['base-uri', "'self'"],
  ]
    .map((directive) => directive.join(' '))
    .join('; ')
}

/** Gives the built pages of the web client and the desktop application their content policy. */
export function contentPolicy(): Plugin {
  let policy = ''
  return {
    name: 'content-policy',
    apply: 'build',
    configResolved({ env }) {
      // The phone app gets no policy, because the system's web view adds scripts of its own to the page.
      if (!['app', 'mobile'].includes(env.VITE_BUILD_TARGET)) policy = writePolicy(env)
    },
    transformIndexHtml: () =>
      policy
        ? [
            {
              tag: 'meta',
              attrs: { 'http-equiv': 'Content-Security-Policy', content: policy },
              injectTo: 'head-prepend',
            },
          ]
        : [],
  }
}
