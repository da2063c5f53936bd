import type { HelpTexts } from './types'

export const lessonArticles: HelpTexts<'lessons'> = {}
