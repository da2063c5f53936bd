// What takes minutes and judgement, so that no check does it: `npm run measure` lists the measures, `npm run measure paper` takes one.
// A second word names a single screen: `npm run measure paper /center/A1/payment`.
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
  // What ran has said what is wrong.
  process.exit(1)
}
