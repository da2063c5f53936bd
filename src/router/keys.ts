import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/**
 * Passes the parameters of an address to its page as properties. The centre's code is left out: pages get
 * it from `useCenter`.
 */
export const withKeys = (records: RouteRecordRaw[]): RouteRecordRaw[] =>
  records.map((record) => {
    const keys = [...record.path.matchAll(/:(\w+)/g)]
      .map(([, key]) => key!)
      .filter((key) => key !== 'code' && key !== 'pathMatch')
    const props = ({ params }: RouteLocationNormalized) => ({
      ...(record.props as object),
      ...Object.fromEntries(keys.map((key) => [key, params[key] || undefined])),
    })
    return {
      ...record,
      ...(record.component && keys.length && { props }),
      ...(record.children && { children: withKeys(record.children) }),
    } as RouteRecordRaw
  })
