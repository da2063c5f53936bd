// Creates the installers for this machine's operating system: `npm run desktop:package`. Further arguments,
// such as --dir, are passed to electron-builder.
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { installDesktopPackages, installPackages } from '../scripts/setup.mjs'

installPackages()
process.env.VITE_BUILD_TARGET = 'desktop'
const { build, resolveConfig } = await import('vite')
const needs = []
if (parseInt(process.versions.node) < 22)
  needs.push(`Node 22 or newer is needed; this is ${process.version}.`)
await resolveConfig({}, 'build').catch(({ message }) => needs.push(message))
if (needs.length) {
  console.error(needs.join('\n'))
  process.exit(1)
}

installDesktopPackages({ installers: true })
const { buildShell } = await import('./build.mjs')
const folder = import.meta.dirname
const application = join(folder, 'out')
await buildShell(application)
await build({ build: { outDir: join(application, 'dist') } })

const builder = join(folder, 'node_modules/electron-builder/cli.js')
const { status } = spawnSync(process.execPath, [builder, ...process.argv.slice(2)], {
  cwd: folder,
  stdio: 'inherit',
})
process.exit(status ?? 1)
