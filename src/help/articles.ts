import { DEFAULT_MEMBER_TITLE } from '@/utils/memberTerminology'
import { PARTICLE, withParticle, type Particle } from '@/utils/particles'
import { accountArticles } from './account'
import { helpDirectory, type HelpCategory } from './directory'
import { extensionArticles } from './extensions'
import { lessonArticles } from './lessons'
import { memberArticles } from './members'
import { operationArticles } from './operations'
import { startArticles } from './start'
import type { HelpArticle, HelpTexts } from './types'
import { utilityArticles } from './utilities'

export type * from './types'

export const HELP_CATEGORIES: { value: HelpCategory | 'all'; label: string }[] = [
  { value: 'all', label: '전체' },
  { value: 'start', label: '처음 시작' },
  { value: 'members', label: '{member}' },
  { value: 'lessons', label: '수업·출결' },
  { value: 'operations', label: '기관 운영' },
  { value: 'extensions', label: '확장기능' },
  { value: 'utilities', label: '편의도구' },
  { value: 'account', label: '계정·요금' },
]

const texts: HelpTexts<HelpCategory> = {
  ...startArticles,
  ...memberArticles,
  ...lessonArticles,
  ...operationArticles,
  ...extensionArticles,
  ...utilityArticles,
  ...accountArticles,
}
export const helpArticles: HelpArticle[] = helpDirectory.map((entry) => ({
  conditions: [],
  tips: [],
  images: [],
  aiAuthored: true,
  ...entry,
  ...texts[entry.id],
}))

export const findHelpArticle = (id: unknown) => helpArticles.find((article) => article.id === id)

const MEMBER = new RegExp(`\\{member\\}(?:${PARTICLE})?`, 'g')
/** Replaces "{member}" in a help text with the centre's word for its members. All displayed help texts need this. */
export const applyHelpMemberTitle = (text: string | undefined, memberTitle = DEFAULT_MEMBER_TITLE) => {
  const word = memberTitle || DEFAULT_MEMBER_TITLE
  return (text ?? '').replace(MEMBER, (_match, particle?: Particle) =>
    particle ? withParticle(word, particle) : word,
  )
}
