import { join } from 'node:path'

// The built shell lies in a folder of its own; its neighbours are the same when packaged and when run from the sources.
export const BUNDLE = join(__dirname, '..', 'dist')
export const APP_ICON = join(__dirname, '..', 'icons', 'icon.png')
export const PAGE_BRIDGE = join(__dirname, 'bridge.js')
