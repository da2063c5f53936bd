import { join } from 'node:path'

// Paths relative to the built shell. They are the same in the package and in development.
export const BUNDLE = join(__dirname, '..', 'dist')
export const APP_ICON = join(__dirname, '..', 'icons', 'icon.png')
export const PAGE_BRIDGE = join(__dirname, 'bridge.js')
