import { useRoute } from 'vue-router'

/** Shop pages stand twice: open to everyone, and inside a centre. Their links stay where the reader is. */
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
