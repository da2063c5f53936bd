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
 * Brings chosen pictures, or other files, to the server, one after another. What did not arrive stays at hand for another try;
 * once `owner` tells of something else, nothing of it is sent or told any more.
 */
export function usePictureUploads<Answer>(options: {
  /** What the files belong to; the same for as long as several are on their way. */
  owner: () => unknown
  /** Throws the sentence that says why a file can't be taken. */
  check: (file: File) => unknown
  send: (file: File, call: UploadCall) => Promise<Answer>
  /** It has arrived. */
  done: (answer: Answer, file: File) => unknown
  /** What people read after they have stopped it. */
  stopped: string
  /** How many more there is room for, those on their way included. */
  room?: () => number
  /** What people read when there is no room. */
  full?: string
  /** More files may be chosen beside the first; otherwise the last one counts. */
  several?: boolean
  /** Files wait until `upload` is called, by a button or a form's save. */
  waits?: boolean
  describe?: (cause: unknown) => string | Promise<string>
  /** For whoever may no longer be looking. */
  failed?: (file: File) => unknown
}) {
  const { room = () => Infinity, full = '', several, waits, describe = extensionErrorText } = options
  /** Not arrived yet. */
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
    // Of several files one may have been refused while the others went.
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

  /** Answers whether everything has arrived. */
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
