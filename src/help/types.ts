import type { HelpCategory, HelpEntry, HelpId, HelpIdIn } from './directory'

/** A built-in article. Its texts are plain text, with "{member}" in place of the centre's word for its members. */
export interface HelpArticle extends HelpEntry {
  title: string
  /** What the article covers, in one sentence. */
  summary: string
  /** Shorter summary for search results and the top of the article. */
  displaySummary?: string
  /** Additional search words that are never shown. Write phrases without spaces: both spellings find them. */
  keywords: string[]
  /** Requirements for the first step. */
  conditions: string[]
  steps: HelpStep[]
  /** Notes shown after the last step. */
  tips: string[]
  relatedIds: HelpId[]
  images: HelpImage[]
  badges?: string[]
  aiAuthored: boolean
  /** Date of the last comparison with the screens, "YYYY-MM-DD". */
  verifiedAt: string
  /** Files that the article describes. Check the article when they change. */
  sourceFiles: string[]
}
interface StepText {
  title: string
  /** Full explanation. Collapsed if the step has a diagram or `displayText`. */
  text: string
  notes?: string[]
  links?: HelpLink[]
}
/** A step shows a diagram, a shorter text or its full text. */
export type HelpStep = StepText &
  ({ diagram?: HelpStepDiagram; displayText?: undefined } | { displayText: string; diagram?: undefined })

export interface HelpStepDiagram {
  /**
   * "compare": alternatives side by side. "flow": steps in order. "branch": a start with its outcomes. "groups": people in
   * boxes.
   */
  kind: 'compare' | 'flow' | 'branch' | 'groups'
  items: HelpDiagramItem[]
  note?: string
}
export interface HelpDiagramItem {
  /** Write the full name: the build includes only icons that it finds in the source. */
  icon: `i-lucide-${string}`
  title: string
  text?: string
  /** Number of people to draw. */
  count?: number
}
export interface HelpImage {
  /** Path below "/help/" in the bundle. */
  src: string
  alt: string
  caption?: string
  /** Number of the step that the image follows, from 1. */
  afterStep?: number
  fullWidth?: boolean
}
export interface HelpLink {
  label: string
  url: string
}

type Optional = 'conditions' | 'tips' | 'images'
/** The written part of an article. The directory contains the rest. */
type HelpText = Omit<HelpArticle, keyof HelpEntry | 'aiAuthored' | Optional> &
  Partial<Pick<HelpArticle, Optional>>
export type HelpTexts<Category extends HelpCategory> = Record<HelpIdIn<Category>, HelpText>
