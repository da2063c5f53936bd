/*
 * Starts the application and ties its parts to the application's life cycle. Privileges of the
 * scheme and message handlers are registered at once, the rest of the setup waits until the
 * application is ready, and the window comes after the menu and the page protocol.
 */
import { app, BrowserWindow, Menu, protocol } from 'electron'
import { pageSource } from './addresses'
import { answerAppRequest } from './appProtocol'
import { BUNDLE } from './files'
import { createMainWindow } from './mainWindow'
import { macMenuItems } from './menuItems'
import { registerMessages } from './messages'
import { closePrintPreview, removeLeftTempDirectories, removeTempDirectoriesNow } from './printPreview'

const source = pageSource(app.isPackaged, process.env.ORVENA_PAGES ?? 'http://localhost:5173/')

// Electron accepts this call only before the application is ready, so it can't move into the
// callback below.
protocol.registerSchemesAsPrivileged([
  {
    scheme: 'orvena',
    privileges: { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true },
  },
])
registerMessages(source)

void app.whenReady().then(async () => {
  void removeLeftTempDirectories()
  // Only Windows has this call. Elsewhere the package sets the application's name.
  if (process.platform === 'win32') app.setAppUserModelId('com.orvena.desktop')
  Menu.setApplicationMenu(process.platform === 'darwin' ? Menu.buildFromTemplate(macMenuItems()) : null)
  if (app.isPackaged) protocol.handle('orvena', (request) => answerAppRequest(BUNDLE, request))
  await createMainWindow(source)
  app.on('activate', () => {
    // On macOS the application keeps running without windows, and activating it then opens a new
    // one.
    if (BrowserWindow.getAllWindows().length === 0) void createMainWindow(source)
  })
})
app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit()
})
app.on('before-quit', closePrintPreview)
app.on('will-quit', removeTempDirectoriesNow)
