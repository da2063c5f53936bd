import { inject, provide, type InjectionKey } from 'vue'
import { readingOnce, usePrivateFiles, type ReadFile } from '../../shared/usePrivateFiles'
import { examBuilderApi as api } from '../api'

const READ: InjectionKey<ReadFile> = Symbol('exam pictures')
const readerOf =
  (code: string): ReadFile =>
  (id, signal) =>
    api.asset(code, id, signal)

/** Below this component each picture comes once: whoever turns back to a question, perhaps in a tunnel, still sees it. */
export const keepExamImages = (code: string) => provide(READ, readingOnce(readerOf(code)))

/** Pictures of questions are private files of the centre. */
export const useExamImages = (code: string, ids: () => string[]) =>
  usePrivateFiles({ scope: () => code, ids, read: inject(READ, undefined) ?? readerOf(code) })
