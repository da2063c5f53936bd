import type { HelpCategory, HelpEntry, HelpId, HelpIdIn } from './directory'

/** One built-in article. Its texts are plain, and write the centre's word for its members as "{member}". */
export interface HelpArticle extends HelpEntry {
  title: string
  /** What the article covers, in one sentence. */
  summary: string
  /** A shorter one for result cards and the head of the article. */
  displaySummary?: string
  /** More words by which it is found, never shown. */
  keywords: string[]
  /** What has to be so before the first step. */
  conditions: string[]
  steps: HelpStep[]
  /** What is good to know after the last step. */
  tips: string[]
  relatedIds: HelpId[]
  images: HelpImage[]
  badges?: string[]
  aiAuthored: boolean
  /** When it was last held against the screens, "YYYY-MM-DD". */
  verifiedAt: string
  /** The code that it describes, for whoever changes that. */
  sourceFiles: string[]
}
interface StepText {
  title: string
  /** The full explanation. With a diagram or a shorter text it stands in the fold below. */
  text: string
  notes?: string[]
  links?: HelpLink[]
}
/** A step shows a diagram, a shorter text, or its full one. */
export type HelpStep = StepText &
  ({ diagram?: HelpStepDiagram; displayText?: undefined } | { displayText: string; diagram?: undefined })

export interface HelpStepDiagram {
  /** Alternatives side by side, stages in order, a start with its outcomes, or people in boxes. */
  kind: 'compare' | 'flow' | 'branch' | 'groups'
  items: HelpDiagramItem[]
  note?: string
}
export interface HelpDiagramItem {
  /** In full, or the bundle lacks it. */
  icon: `i-lucide-${string}`
  title: string
  text?: string
  /** So many people are drawn. */
  count?: number
}
export interface HelpImage {
  /** Below "/help/" of the bundle. */
  src: string
  alt: string
  caption?: string
  /** The first step is 1. */
  afterStep?: number
  fullWidth?: boolean
}
export interface HelpLink {
  label: string
  url: string
}

type Optional = 'conditions' | 'tips' | 'images'
/** What is written of an article; the directory knows the rest. */
type HelpText = Omit<HelpArticle, keyof HelpEntry | 'aiAuthored' | Optional> &
  Partial<Pick<HelpArticle, Optional>>
export type HelpTexts<Category extends HelpCategory> = Record<HelpIdIn<Category>, HelpText>
