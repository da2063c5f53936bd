import { createHash } from 'node:crypto'
import type { Plugin, Rollup } from 'vite'

const FRAME = '/src/layouts/MainLayout.vue'
const PAGES = '/src/router/pageFiles.ts'

/**
 * Makes a centre's pages load the layout at the same time as the entry script. Otherwise the browser would request it only after
 * the entry has run. The script is a separate file, because the content security policy forbids inline scripts.
 */
export function frameAhead(): Plugin {
  let fileName = ''
  let isDelivered = true
  return {
    name: 'frame ahead',
    apply: 'build',
    // The desktop and phone applications contain all files already.
    configResolved: ({ env }) => void (isDelivered = !env.VITE_BUILD_TARGET),
    generateBundle(_, bundle) {
      if (!isDelivered || this.environment.name !== 'client') return
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
      const holding = (id: string) =>
        chunks.find(({ moduleIds }) => moduleIds.some((one) => one.endsWith(id)))
      const files = new Set<string>()
      const collect = (chunk?: Rollup.OutputChunk) => {
        if (!chunk || chunk.isEntry || files.has(chunk.fileName)) return
        files.add(chunk.fileName)
        for (const name of chunk.imports) collect(bundle[name] as Rollup.OutputChunk)
      }
      collect(holding(FRAME))
      // The router needs the list of pages before it can load the screen.
      collect(holding(PAGES))
      const source = `/^\\/center\\//.test(location.pathname)&&${JSON.stringify([...files])}.forEach(f=>document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',crossOrigin:'',href:'/'+f})))`
      const hash = createHash('sha256').update(source).digest('base64url').slice(0, 8)
      fileName = `assets/frame-ahead-${hash}.js`
      this.emitFile({ type: 'asset', fileName, source })
    },
    transformIndexHtml: {
      order: 'post',
      handler: () =>
        isDelivered
          ? [{ tag: 'script', attrs: { async: true, src: `/${fileName}` }, injectTo: 'head-prepend' }]
          : [],
    },
  }
}
