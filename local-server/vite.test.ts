import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { resolveConfig } from 'vite'
import { expect, onTestFinished, test, vi } from 'vitest'
import { buildTarget, localServer } from './vite'

/** Returns the resolved configuration for an .env.local with these lines. */
function configured(command: 'build' | 'serve', lines: string[]) {
  const envDir = mkdtempSync(join(tmpdir(), 'settings-'))
  onTestFinished(() => rmSync(envDir, { recursive: true }))
  writeFileSync(join(envDir, '.env.local'), lines.join('\n'))
  // Remove variables of the current process: they would take precedence.
  for (const name of ['VITE_API_BASE_URL', 'VITE_BUILD_TARGET', 'VITE_WEB_CLIENT_URL'])
    vi.stubEnv(name, undefined)
  onTestFinished(() => void vi.unstubAllEnvs())
  const plugins = [buildTarget, localServer('/local-server/index.ts')]
  return resolveConfig({ configFile: false, envDir, plugins, logLevel: 'silent' }, command, 'development')
}

const API = 'VITE_API_BASE_URL=https://api.example.com/api'
const CLIENT = 'VITE_WEB_CLIENT_URL=https://app.example.com'
test.each([
  [[], 'VITE_API_BASE_URL is missing'],
  [['VITE_BUILD_TARGET=app', API], 'VITE_WEB_CLIENT_URL is missing'],
  [['VITE_BUILD_TARGET=desktop', CLIENT], 'VITE_API_BASE_URL is missing'],
])('a build from %j stops: %s', async (lines, message) => {
  await expect(configured('build', lines)).rejects.toThrow(message)
})

test.each([
  [[API], '/'],
  [['VITE_BUILD_TARGET=app', API, CLIENT], './'],
])('a build from %j finds its files from %s', async (lines, base) => {
  expect((await configured('build', lines)).base).toBe(base)
})

test.each([
  [[], true],
  [[API], false],
])('uses the local server with the settings %j: %s', async (lines, isLocal) => {
  const { define } = await configured('serve', lines)
  expect('import.meta.env.VITE_API_BASE_URL' in (define ?? {})).toBe(isLocal)
})
