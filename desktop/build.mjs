import { cp, mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'vite'
import about from './package.json' with { type: 'json' }

/**
 * Builds the folder that Electron opens: package.json, icons, and the shell in desktop/. With `chromium`, adds the replacement
 * for Electron as the module that the shell imports.
 */
export async function buildShell(folder, { chromium = false } = {}) {
  await rm(folder, { recursive: true, force: true })
  await mkdir(folder, { recursive: true })
  await cp(join(import.meta.dirname, 'icons/icon.png'), join(folder, 'icons/icon.png'))
  const { dependencies, devDependencies, ...application } = about
  await writeFile(join(folder, 'package.json'), JSON.stringify({ ...application, main: 'desktop/main.js' }))

  const shell = join(folder, 'desktop')
  await Promise.all([
    bundle('main.ts', shell, 'main.js'),
    bundle('bridge.ts', shell, 'bridge.js'),
    chromium && bundle('chromium/electron.ts', join(shell, 'node_modules/electron'), 'index.js'),
  ])
}

const bundle = (entry, outDir, file) =>
  build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    build: {
      ssr: join(import.meta.dirname, entry),
      outDir,
      emptyOutDir: false,
      target: 'node20',
      rolldownOptions: { external: ['electron'], output: { format: 'cjs', entryFileNames: file } },
    },
  })

if (process.argv[1] === import.meta.filename)
  await buildShell(process.argv[2], { chromium: process.argv.includes('--chromium') })
