// Makes the installers of this machine's system: `npm run desktop:package`. Further words go to electron-builder, such as --dir.
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { installDesktopPackages, installPackages } from '../scripts/setup.mjs'

installPackages()
installDesktopPackages({ installers: true })

const { build } = await import('vite')
const { buildShell } = await import('./build.mjs')
const folder = import.meta.dirname
const application = join(folder, 'out')
await buildShell(application)
process.env.VITE_BUILD_TARGET = 'desktop'
await build({ build: { outDir: join(application, 'dist') } })

const builder = join(folder, 'node_modules/electron-builder/cli.js')
const { status } = spawnSync(process.execPath, [builder, ...process.argv.slice(2)], {
  cwd: folder,
  stdio: 'inherit',
})
process.exit(status ?? 1)
