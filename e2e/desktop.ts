import { chromium, type Page } from '@playwright/test'
import { spawn } from 'node:child_process'
import { cp, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import playwright from '../playwright.config.ts'
import { BUILT_IN_API, clockScript, test as base } from './server'

const results = resolve('node_modules/.cache/checks')

export interface Desktop {
  /** Addresses that the operating system was asked to open, one on each line. */
  opened(): Promise<string[]>
  /** The PDFs in the temporary directory, as paths. */
  printed(): Promise<string[]>
  /** Creates a PDF like one that a killed application has left behind. */
  leavePdf(): Promise<void>
  start(): Promise<Page>
  /** Ends the application with the signal that the operating system sends. */
  quit(): Promise<void>
}

/** The packaged application on Chromium. All its starts in a test share one profile. */
export const test = base.extend<{ desktop: Desktop }>({
  desktop: async ({ server }, use) => {
    const api = await server.listen()
    const folder = await mkdtemp(join(tmpdir(), 'desktop-'))
    const at = (name: string) => join(folder, name)
    await cp(join(results, 'desktop'), at('app'), { recursive: true })
    await copyBundle(at('app/dist'), api.url)
    await mkdir(at('temporary'))
    await mkdir(at('bin'))
    await writeFile(at('bin/xdg-open'), `#!/bin/sh\necho "$1" >> ${at('opened')}\n`, { mode: 0o755 })

    let quit = async () => {}
    await use({
      opened: async () => (await readFile(at('opened'), 'utf8').catch(() => '')).split('\n').filter(Boolean),
      printed: async () => {
        const names = await readdir(at('temporary'), { recursive: true })
        return names.filter((name) => name.endsWith('.pdf')).map((name) => join(at('temporary'), name))
      },
      async leavePdf() {
        // The name contains the id of the process that created the folder. No process has this one.
        const left = at('temporary/orvena-print-9999999-x1')
        await mkdir(left)
        await writeFile(join(left, 'left.pdf'), '')
      },
      async start() {
        const port = at('profile/DevToolsActivePort')
        await rm(port, { force: true })
        const shell = spawn(process.execPath, [at('app/desktop/main.js')], {
          stdio: 'inherit',
          env: {
            ...process.env,
            PATH: `${at('bin')}:${process.env.PATH}`,
            TMPDIR: at('temporary'),
            ORVENA_CHROMIUM: playwright.use!.launchOptions!.executablePath,
            ORVENA_PROFILE: at('profile'),
            ORVENA_PACKAGED: '1',
            ORVENA_HEADLESS: '1',
            ORVENA_DEBUGGING: '1',
          },
        })
        const ended = new Promise((done) => shell.once('exit', done))
        quit = async () => {
          shell.kill()
          await ended
        }
        return joinBrowser(port)
      },
      quit: () => quit(),
    })
    await quit()
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    await api.stop()
  },
})

async function copyBundle(to: string, api: string) {
  await cp(join(results, 'dist'), to, { recursive: true })
  const page = await readFile(join(to, 'index.html'), 'utf8')
  await writeFile(join(to, 'index.html'), page.replace('<head>', `<head><script>${clockScript}</script>`))
  for (const name of await readdir(join(to, 'assets'))) {
    if (!name.endsWith('.js')) continue
    const script = await readFile(join(to, 'assets', name), 'utf8')
    if (script.includes(BUILT_IN_API))
      await writeFile(join(to, 'assets', name), script.replaceAll(BUILT_IN_API, api))
  }
}

/** Connects to the application's browser, to act as its user. */
async function joinBrowser(portFile: string): Promise<Page> {
  for (;;) {
    const port = (await readFile(portFile, 'utf8').catch(() => '')).split('\n')[0]
    if (port) {
      const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
      const context = browser.contexts()[0]!
      const page = context.pages()[0] ?? (await context.waitForEvent('page'))
      await page.waitForURL('**/index.html**')
      return page
    }
    await wait(20)
  }
}
