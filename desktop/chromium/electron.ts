// Replaces Electron where it can't be installed: provides the part of its API that the shell uses, with Chromium.
import type * as Electron from 'electron'
import { spawn } from 'node:child_process'
import { app as application } from './application'
import { Menu as ChromiumMenu } from './menu'
import { ipcMain as messages } from './messages'
import { handleScheme } from './scheme'
import { Window } from './window'

export const app = application as unknown as Electron.App
export const BrowserWindow = Window as unknown as typeof Electron.BrowserWindow
export const Menu = ChromiumMenu as unknown as typeof Electron.Menu
export const ipcMain = messages as unknown as Electron.IpcMain
export const protocol = {
  registerSchemesAsPrivileged() {},
  handle: handleScheme,
} as unknown as Electron.Protocol

export const shell = {
  openExternal: (url: string) =>
    new Promise<void>((resolve, reject) => {
      spawn('xdg-open', [url], { stdio: 'ignore' })
        .once('error', reject)
        .once('exit', (code) => (code === 0 ? resolve() : reject(new Error(`xdg-open ended with ${code}`))))
    }),
} as unknown as Electron.Shell

export const clipboard = {
  writeText: async (text: string) => Window.getAllWindows()[0]?.webContents.copy(text),
} as unknown as Electron.Clipboard
