/*
 * Takes a typed name through two steps: the server checks it and returns the form in which it is
 * available, and only that form can be saved. An edit in between clears the confirmation, so the
 * name has to be checked again. A save creates a homepage or changes the address of the existing
 * one.
 */
import { computed, ref, watch } from 'vue'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useWrite } from '@/composables/useWrite'
import { homepageApi as api, throwHomepageError } from './api'
import { useHomepageStore } from './store'

/** State of the address form: the name is typed, checked by the server and saved. */
export function useHomepageAddress(options: {
  /** The address is for a new homepage. */
  creating?: boolean
  done: () => unknown
  failed?: () => unknown
}) {
  const { creating = false, done, failed } = options
  const store = useHomepageStore()
  const name = ref(creating ? '' : (store.site?.subdomain ?? ''))
  /** The name that the server has confirmed as available. */
  const confirmed = ref('')
  // Has to run at once: `check` sets the name and then the confirmation, and a delayed watcher
  // would clear the new confirmation afterwards.
  watch(name, () => (confirmed.value = ''), { flush: 'sync' })

  const checking = useWrite('', { owner: () => name.value })
  const saving = useWrite('', { tell: () => failed?.() })
  const guard = useFormLeaveGuard({ source: name, busy: saving.busy })
  const canSave = computed(
    () => !!confirmed.value && confirmed.value === name.value && !checking.busy.value && !store.saving,
  )

  return {
    creating,
    name,
    confirmed,
    isChecking: checking.busy,
    busy: saving.busy,
    error: computed(() => saving.error.value || checking.error.value),
    canSave,
    check,
    save,
    canLeave: guard.canLeave,
  }

  async function check() {
    if (!name.value || saving.busy.value) return
    // An error from an earlier save would otherwise hide the one from this check.
    saving.reset()
    await checking.run(
      () => api.checkAddress(store.centerCode, name.value).catch(throwHomepageError),
      ({ subdomain }) => {
        name.value = subdomain
        confirmed.value = subdomain
      },
    )
  }

  async function save() {
    if (!canSave.value) return
    const subdomain = name.value
    const send = () => (creating ? store.create(subdomain) : store.action('address', { subdomain }))
    await saving.run(
      () => send().catch(throwHomepageError),
      () => {
        // Comes before `done`, so that the guard no longer sees an unsaved name if `done` leaves
        // the page.
        guard.markSaved()
        done()
      },
    )
  }
}
export type HomepageAddress = ReturnType<typeof useHomepageAddress>
