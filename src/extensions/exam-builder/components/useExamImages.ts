import { inject, provide, type InjectionKey } from 'vue'
import { withFileCache, usePrivateFiles, type ReadFile } from '../../shared/usePrivateFiles'
import { examBuilderApi as api } from '../api'

const READ: InjectionKey<ReadFile> = Symbol('exam pictures')
const readerOf =
  (code: string): ReadFile =>
  (id, signal) =>
    api.asset(code, id, signal)

/**
 * Caches pictures for all components below this one, so that a question can be shown again without a
 * connection.
 */
export const keepExamImages = (code: string) => provide(READ, withFileCache(readerOf(code)))

/** Loads pictures of questions, which are private files of the centre. */
export const useExamImages = (code: string, ids: () => string[]) =>
  usePrivateFiles({ scope: () => code, ids, read: inject(READ, undefined) ?? readerOf(code) })
