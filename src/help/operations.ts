import type { HelpTexts } from './types'

export const operationArticles: HelpTexts<'operations'> = {}
