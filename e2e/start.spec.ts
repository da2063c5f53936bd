import { spawn } from 'node:child_process'
import { expect, test as base } from './server'

/** Starts the development server as `npm start` does. Returns its address and its output. */
const test = base.extend<{ started: { home: string; printed: string } }>({
  started: async ({}, use) => {
    const server = spawn(
      'node_modules/.bin/vite',
      ['--bypass-lock', '--port', String(20_000 + (process.pid % 20_000))],
      {
        env: {
          ...process.env,
          VITE_API_BASE_URL: '',
          NO_COLOR: '1',
          NODE_OPTIONS: '--import ./tests/clock.mjs',
        },
      },
    )
    let printed = ''
    server.stdout.on('data', (text) => (printed += text))
    await expect.poll(() => printed, { timeout: 120_000 }).toContain('owner')
    await use({ home: /http:\/\/\S+/.exec(printed)![0], printed })
    server.kill()
  },
})

// No time limit for actions: the development server builds each page when it is first requested.
test.use({ actionTimeout: 0 })

test('a stranger starts the client, signs in with the printed account and finds a member', async ({
  page,
  started,
}) => {
  const password = /password (\w+)/.exec(started.printed)![1]!
  await page.goto(started.home)
  await page.getByLabel('아이디').fill('owner')
  await page.getByLabel('비밀번호', { exact: true }).fill(password)
  const login = page.getByRole('button', { name: '로그인', exact: true })
  await login.click()
  // The same process answers the sign-in and builds the pages: on a busy machine the answer can come too late.
  const center = page.getByRole('button', { name: '선택' }).first()
  const tooLate = page.getByText('서버와 통신하지 못했습니다.')
  await center.or(tooLate).first().waitFor()
  if (await tooLate.isVisible()) await login.click()
  await center.click()
  await expect(page).toHaveURL(/\/center\//)
})
