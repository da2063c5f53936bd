import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { extensionErrorText } from './extensionClient'

type UploadPhase = 'preparing' | 'uploading'
export interface UploadCall {
  signal: AbortSignal
  onPhase: (phase: UploadPhase) => void
}
export type PictureUploads = Pick<
  ReturnType<typeof usePictureUploads>,
  'file' | 'phase' | 'error' | 'upload' | 'stop'
>

/**
 * Uploads a chosen picture. One that fails is kept for another try, until the next one is chosen. When `owner` changes, the upload
 * stops and its result is ignored.
 */
export function usePictureUploads<Answer>(options: {
  /** Identifies the record that the picture belongs to. */
  owner: () => unknown
  /** Throws an error with the message to show if the file can't be accepted. */
  check: (file: File) => unknown
  send: (file: File, call: UploadCall) => Promise<Answer>
  done: (answer: Answer, file: File) => unknown
  /** Message shown after the user has stopped the upload. */
  stopped: string
  /** The picture is uploaded only when `upload` is called. */
  waits?: boolean
  describe?: (cause: unknown) => string | Promise<string>
  /** Called after a failed upload, for a message outside of the form, which may be out of view. */
  failed?: (file: File) => unknown
}) {
  const { waits, describe = extensionErrorText } = options
  /** The chosen file, until it has been uploaded. */
  const file = shallowRef<File>()
  const phase = ref<UploadPhase>()
  const error = ref('')
  let running: AbortController | undefined
  watch(options.owner, forget, { flush: 'sync' })
  onScopeDispose(forget)

  return { file, phase, error, choose, upload, stop: () => running?.abort() }

  function choose(chosen: File) {
    if (running) return
    error.value = ''
    file.value = undefined
    try {
      options.check(chosen)
    } catch (cause) {
      error.value = (cause as Error).message
      return
    }
    file.value = chosen
    if (!waits) void upload()
  }

  async function upload() {
    const { value: sent } = file
    if (running || !sent) return
    const mine = (running = new AbortController())
    const { signal } = mine
    const isCurrent = () => running === mine
    error.value = ''
    phase.value = 'preparing'
    try {
      const onPhase = (now: UploadPhase) => isCurrent() && (phase.value = now)
      const answer = await options.send(sent, { signal, onPhase })
      if (!isCurrent()) return
      signal.throwIfAborted()
      end()
      file.value = undefined
      options.done(answer, sent)
    } catch (cause) {
      const text = signal.aborted ? options.stopped : await describe(cause)
      if (!isCurrent()) return
      end()
      error.value = text
      options.failed?.(sent)
    }
  }

  function end() {
    running = phase.value = undefined
  }

  function forget() {
    const call = running
    end()
    call?.abort()
    file.value = undefined
    error.value = ''
  }
}
