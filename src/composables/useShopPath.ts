import { useRoute } from 'vue-router'

/** Returns addresses of shop pages. The shop exists publicly and inside each centre; links stay in the current one. */
export function useShopPath() {
  const route = useRoute()
  return { shopPath }

  function shopPath(sub = ''): string {
    const base = route.meta.embeddedShop
      ? `/center/${encodeURIComponent(String(route.params.code))}/shop`
      : '/shop'
    const rest = sub.replace(/^\/+/, '')
    return rest ? `${base}/${rest}` : base
  }
}
