// Runs measurements that take minutes and need judgement, so no check includes them. `npm run measure` lists them.
// `npm run measure paper` runs one, `npm run measure paper /center/A1/payment` runs it for a single screen.
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { installBrowser, installMeasuringPackages } from './setup.mjs'

const folder = 'e2e/measures'
const names = readdirSync(folder)
  .filter((file) => file.endsWith('.measure.ts'))
  .map((file) => file.replace('.measure.ts', ''))
const [name, screen] = process.argv.slice(2)
if (!names.includes(name)) {
  for (const one of names) {
    const [purpose] = readFileSync(`${folder}/${one}.measure.ts`, 'utf8').split('\n')
    console.log(`${one.padEnd(14)} ${purpose.replace('// ', '')}`)
  }
  process.exit(name ? 1 : 0)
}

const run = (...command) =>
  execFileSync(process.execPath, command, { stdio: 'inherit', env: { ...process.env, SCREEN: screen ?? '' } })
try {
  run('scripts/check.mjs', 'server')
  installMeasuringPackages()
  installBrowser()
  run('node_modules/@playwright/test/cli.js', 'test', '--config', folder, `${name}.measure`)
} catch {
  // The failed command has already printed the error.
  process.exit(1)
}
