import { isConflict, isGone } from '@/core/errors'
import { isSavedAs } from '@/utils/isSavedAs'
import { createSavesInOrder } from '@/composables/savesInOrder'
import type { DraftValues } from './api'
import type { IssuePorts, IssueState } from './issue'
import { nameOfIssue } from './issueData'
import type { CertificateDraft, CertificateIssueData, Id } from './records'

const PAUSE = 900

/** Saves the wizard's data as a draft on the server: a moment after the last change, and one save at a time. */
export function createDraftSaving({ client, clock, options }: IssuePorts, state: IssueState) {
  /** The data that the server certainly holds, as JSON. */
  let storedText = ''
  let runningSave: Promise<boolean> | undefined
  let saves = createSaves()
  let stopPause = () => {}
  let isComposing = false
  let isDisposed = false

  return {
    isOpen,
    restart,
    keepSoon,
    beginComposition() {
      isComposing = true
      stopPause()
    },
    endComposition() {
      isComposing = false
      if (state.status === 'waiting') keepSoon()
    },
    save,
    forgetDraft,
    removeDraft,
    dispose() {
      isDisposed = true
      stopPause()
    },
  }

  /** Returns whether the wizard still shows this data. If not, responses about it must change nothing. */
  function isOpen(data: CertificateIssueData) {
    return !isDisposed && state.data === data
  }

  /** Call this after loading other data. */
  function restart() {
    stopPause()
    runningSave = undefined
    storedText = state.draft ? JSON.stringify(state.data) : ''
    saves = createSaves()
    if (state.status === 'waiting') keepSoon()
  }

  /** Schedules saving the draft. */
  function keepSoon() {
    if (state.data.pending_request || state.status === 'conflict') return
    stopPause()
    state.status = 'waiting'
    if (!isComposing) stopPause = clock.after(PAUSE, () => void save())
  }

  /** Saves the draft as it is now. Returns whether that succeeded; text typed meanwhile is saved a moment later. */
  async function save(): Promise<boolean> {
    stopPause()
    if (state.status === 'idle') return true
    while (runningSave) await runningSave
    if (isDisposed || state.batch || state.status === 'conflict') return false
    if (JSON.stringify(state.data) === storedText) {
      state.status = 'saved'
      return true
    }
    const mine = (runningSave = send())
    const isSaved = await mine
    if (runningSave === mine) runningSave = undefined
    if (state.status === 'waiting') keepSoon()
    return isSaved
  }

  async function send(): Promise<boolean> {
    const { data } = state
    let text = ''
    state.status = 'saving'
    // A save without a response may have replaced it.
    storedText = ''
    try {
      const isFirst = !state.draft
      const draft = await saves.save(() => {
        text = JSON.stringify(state.data)
        const name = nameOfIssue(state.data, options) || '상장 초안'
        return { ...state.draft, name, data: JSON.parse(text) }
      })
      if (!isOpen(data)) return false
      follow(draft)
      if (isFirst) state.drafts = [...(state.drafts ?? []), draft]
      storedText = text
      state.status = JSON.stringify(data) === text ? 'saved' : 'waiting'
      return true
    } catch (cause) {
      if (!isOpen(data)) return false
      if (isGone(cause) && state.draft) {
        // The draft was issued or deleted elsewhere: save the current data as a new one.
        forgetDraft()
        return send()
      }
      state.status = isConflict(cause) ? 'conflict' : 'failed'
      return false
    }
  }

  function follow({ id, revision }: CertificateDraft) {
    state.draft = { id, revision }
  }
  /** Makes the next save create a new draft. */
  function forgetDraft() {
    state.draft = undefined
    storedText = ''
    saves = createSaves()
  }

  async function removeDraft(id: Id) {
    while (runningSave) await runningSave
    // Cancel the pending save, which would create the draft again.
    if (state.draft?.id === id) stopPause()
    try {
      await client.deleteDraft(id)
    } catch (cause) {
      if (state.status === 'waiting') keepSoon()
      throw cause
    }
    state.drafts = state.drafts?.filter((draft) => draft.id !== id)
    if (state.draft?.id !== id) return
    forgetDraft()
    state.status = 'idle'
  }

  /**
   * The server doesn't recognise a repeated request to save a draft. After a request without a response, the stored drafts are
   * loaded and compared.
   */
  function createSaves() {
    const { data } = state
    let before: Id[] | undefined
    return createSavesInOrder<DraftValues, CertificateDraft>({
      send(draft) {
        before ??= state.drafts?.map(({ id }) => id)
        return client.saveDraft(draft)
      },
      follow: (draft) => void (isOpen(data) && follow(draft)),
      async read({ id, name, data }) {
        if (id !== undefined) return client.draft(id)
        // Ignore older drafts with the same text: they may be meant for another day.
        const drafts = before ? await client.drafts() : []
        return drafts.find(
          (draft) => !before?.includes(draft.id) && isSavedAs(draft, { name, data }, { inOrder: true }),
        )
      },
    })
  }
}
