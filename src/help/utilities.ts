import type { HelpTexts } from './types'

export const utilityArticles: HelpTexts<'utilities'> = {}
