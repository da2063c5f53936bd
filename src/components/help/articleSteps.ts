import type { HelpArticle, HelpImage, HelpStep } from '@/help/types'

/** A step as it is read: what stands at once, and what waits in the fold. */
export interface ArticleStep {
  step: HelpStep
  paragraphs: string[]
  detailParagraphs: string[]
  notes: string[]
  images: HelpImage[]
  /** The pictures have room beside the text. */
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
