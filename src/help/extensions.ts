import type { HelpTexts } from './types'

export const extensionArticles: HelpTexts<'extensions'> = {}
