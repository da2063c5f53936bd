import type { HelpArticle, HelpImage, HelpStep } from '@/help/types'

/** A step as it is displayed: the texts shown at once, and the details shown when expanded. */
export interface ArticleStep {
  step: HelpStep
  paragraphs: string[]
  detailParagraphs: string[]
  notes: string[]
  images: HelpImage[]
  /** Whether the pictures fit beside the text. */
  imageColumns: boolean
}

export const stepsOf = ({ steps, conditions, tips, images }: HelpArticle): ArticleStep[] =>
  steps.map((step, index) => {
    const own = images.filter(({ afterStep }) => placeOf(afterStep, steps.length) === index + 1)
    return {
      step,
      paragraphs: step.diagram ? [] : paragraphs(step.displayText || step.text),
      detailParagraphs: step.diagram || step.displayText ? paragraphs(step.text) : [],
      notes: [
        ...(step.notes ?? []),
        ...(index === 0 ? conditions : []),
        ...(index === steps.length - 1 ? tips : []),
      ],
      images: own,
      imageColumns: own.length > 0 && !own.some(({ fullWidth }) => fullWidth),
    }
  })

const placeOf = (afterStep: unknown, steps: number) => Math.min(steps, Math.max(1, Number(afterStep) || 1))

const paragraphs = (text: string) =>
  text
    .split(/[\r\n]+/)
    .map((part) => part.trim())
    .filter(Boolean)
