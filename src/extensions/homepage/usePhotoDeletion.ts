import { useWrite } from '@/composables/useWrite'
import { failureKind } from '@/core/errors'
import { homepageApi as api, tellHomepageError } from './api'
import type { HomepageId } from './records'
import { useHomepageStore } from './store'

/** Deletes a photo of the library. After a lost answer the homepage tells whether it is gone. */
export function usePhotoDeletion() {
  const store = useHomepageStore()
  const write = useWrite('')
  return { ...write, remove: (id: HomepageId) => write.run(() => send(id).catch(tellHomepageError)) }

  async function send(id: HomepageId) {
    try {
      await api.deleteAsset(store.centerCode, id)
      store.removeAsset(id)
    } catch (cause) {
      if (failureKind(cause) !== 'uncertain') throw cause
      await store.refreshSite().catch(() => undefined)
      if (store.site?.assets.some((photo) => photo.id === id)) throw cause
    }
  }
}
