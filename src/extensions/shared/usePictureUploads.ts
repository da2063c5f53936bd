import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { fileMark } from '@/utils/fileMark'
import { extensionErrorText } from './extensionClient'

type UploadPhase = 'preparing' | 'uploading'
export interface UploadCall {
  signal: AbortSignal
  onPhase: (phase: UploadPhase) => void
}
export type PictureUploads = Pick<
  ReturnType<typeof usePictureUploads>,
  'files' | 'phase' | 'error' | 'upload' | 'stop'
>

/**
 * Uploads chosen pictures or other files one after another. A file that fails is kept for another try. When
 * `owner` changes, uploads stop and their results are ignored.
 */
export function usePictureUploads<Answer>(options: {
  /** Identifies the record that the files belong to. It must not change between files of one selection. */
  owner: () => unknown
  /** Throws an error with the message to show if the file can't be accepted. */
  check: (file: File) => unknown
  send: (file: File, call: UploadCall) => Promise<Answer>
  /** Called after each uploaded file. */
  done: (answer: Answer, file: File) => unknown
  /** Message shown after the user has stopped the upload. */
  stopped: string
  /** How many files can still be added, including those being uploaded. */
  room?: () => number
  /** Message shown when no more files can be added. */
  full?: string
  /** Allows several files; otherwise a new file replaces the previous one. */
  several?: boolean
  /** Files are uploaded only when `upload` is called, by a button or when the form is saved. */
  waits?: boolean
  describe?: (cause: unknown) => string | Promise<string>
  /** Called after a failed upload, for a message outside of the form, which may be out of view. */
  failed?: (file: File) => unknown
}) {
  const { room = () => Infinity, full = '', several, waits, describe = extensionErrorText } = options
  /** Files that haven't been uploaded yet. */
  const files = shallowRef<File[]>([])
  const phase = ref<UploadPhase>()
  const error = ref('')
  let running: AbortController | undefined
  watch(options.owner, forget, { flush: 'sync' })
  onScopeDispose(forget)

  return { files, phase, error, choose, upload, stop: () => running?.abort(), leaveOut, forget }

  function choose(chosen: File | readonly File[]) {
    if (running) return
    error.value = ''
    if (!several) files.value = []
    for (const file of several ? [chosen].flat() : [chosen].flat().slice(0, 1)) {
      if (files.value.length >= room()) {
        error.value = full
        break
      }
      take(file)
    }
    if (waits || !files.value.length) return
    // Keep the message about a rejected file while the others are uploaded.
    const refusal = error.value
    void upload().then((haveArrived) => haveArrived && (error.value = refusal))
  }

  function take(file: File) {
    try {
      options.check(file)
    } catch (cause) {
      const { message } = cause as Error
      error.value = several ? `${file.name}: ${message}` : message
      return
    }
    if (!files.value.some((known) => fileMark(known) === fileMark(file))) files.value = [...files.value, file]
  }

  /** Returns whether all files have been uploaded. */
  async function upload() {
    if (running) return false
    for (const file of files.value) if (!files.value.includes(file) || !(await bring(file))) return false
    return true
  }

  async function bring(file: File) {
    const mine = (running = new AbortController())
    const { signal } = mine
    const isCurrent = () => running === mine
    error.value = ''
    phase.value = 'preparing'
    try {
      const onPhase = (now: UploadPhase) => isCurrent() && (phase.value = now)
      const answer = await options.send(file, { signal, onPhase })
      if (!isCurrent()) return false
      signal.throwIfAborted()
      end()
      leaveOut(file)
      options.done(answer, file)
      return true
    } catch (cause) {
      const text = signal.aborted ? options.stopped : await describe(cause)
      if (!isCurrent()) return false
      end()
      error.value = text
      options.failed?.(file)
      return false
    }
  }

  function end() {
    running = phase.value = undefined
  }

  function leaveOut(file: File) {
    files.value = files.value.filter((one) => one !== file)
  }

  function forget() {
    const call = running
    end()
    call?.abort()
    files.value = []
    error.value = ''
  }
}
