// Opens the client as a desktop application that updates after every edit: `npm run desktop`.
import { execFileSync, spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { installDesktopPackages, installPackages } from '../scripts/setup.mjs'

const PORT = 5180

installPackages()
installDesktopPackages()
const electron = findElectron()
const chromium = electron ? undefined : findChromium()

const { createServer } = await import('vite')
const { buildShell } = await import('./build.mjs')
const application = join(import.meta.dirname, 'out')
await buildShell(application, { chromium: !electron })

process.env.VITE_BUILD_TARGET = 'desktop'
// Always the same port: browsers store the session for the address, which includes the port.
const pages = await createServer({ server: { port: PORT } })
await pages.listen()
pages.printUrls()

// Electron runs as root only without its sandbox. The Chromium replacement adds the flag itself.
const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : []
const [program, ...words] = electron
  ? [electron, ...asRoot, application]
  : [process.execPath, join(application, 'desktop/main.js')]
const shell = spawn(program, words, {
  stdio: 'inherit',
  env: { ...process.env, ORVENA_PAGES: pages.resolvedUrls.local[0], ORVENA_CHROMIUM: chromium },
})
// Ctrl+C reaches the application too; this process waits for it to end in order.
process.on('SIGINT', () => {})
process.once('exit', () => shell.kill())
shell.once('exit', async (code) => {
  await pages.close()
  process.exit(code ?? 1)
})

/** Returns the path of Electron, which its package downloads if necessary. Returns undefined if that fails. */
function findElectron() {
  if (process.env.ORVENA_CHROMIUM) return undefined
  if (!existsSync(join(import.meta.dirname, 'node_modules/electron/path.txt')))
    console.log('Electron을 내려받습니다. 잠시 기다려 주세요.')
  try {
    const printed = execFileSync(process.execPath, ['-p', 'require("electron")'], {
      cwd: import.meta.dirname,
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    return printed.trim().split('\n').at(-1)
  } catch {
    return undefined
  }
}

function findChromium() {
  if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
    console.error('창을 열 화면이 없습니다. 데스크톱 환경에서 실행해 주세요.')
    process.exit(1)
  }
  const names = [process.env.ORVENA_CHROMIUM, 'chromium', 'chromium-browser', 'google-chrome'].filter(Boolean)
  for (const name of names) {
    try {
      const path = execFileSync('sh', ['-c', 'command -v "$1"', 'sh', name], { encoding: 'utf8' }).trim()
      console.log(`Electron을 받을 수 없어 Chromium으로 엽니다: ${path}`)
      return path
    } catch {}
  }
  console.error(
    'Electron을 받을 수 없고 Chromium도 없습니다. Debian에서는 apt-get install chromium으로 설치합니다.',
  )
  process.exit(1)
}
