import { _api, addIcon, setCustomIconsLoader, type IconifyJSON } from '@iconify/vue'

/**
 * Icons come with the bundle, in a file of their own that loads beside the first page instead of before it. A missing one
 * never asks an outside service.
 */
export function loadIcons() {
  const icons: IconifyJSON['icons'] = {}
  const loaded = import('virtual:nuxt-ui-icons').then(({ init }) =>
    init((name, icon) => {
      if (icon) icons[name.replace('lucide:', '')] = icon
      return addIcon(name, icon)
    }),
  )
  _api.setFetch(async () => new Response(null, { status: 404 }))
  // For what was drawn before the file arrived.
  setCustomIconsLoader(async (_names, prefix) => {
    await loaded
    return { prefix, icons }
  }, 'lucide')
}
