/*
 * Builds the shop's route tree twice from one table of screens: once under `/shop` for the public
 * and once inside a centre. `children` turns each table row into a route, and the two exported
 * functions give it the root for breadcrumb links and a prefix for names. Pausing changes only the
 * component and the meta data, so paths and names still resolve.
 */
import type { RouteRecordRaw } from 'vue-router'
import { shopCenterRedirect } from '@/core/center/shopCenter'
import type { BreadcrumbItem } from './meta'
import { frame, page } from './page'

const products = { label: '공동구매', path: '' }
const cart = { label: '장바구니', path: 'cart' }
const orders = { label: '내 주문', path: 'orders' }

/**
 * `file` is a page in `shop/pages`, and `parent` is the entry that the breadcrumbs lead back to.
 * Rows without a parent get no breadcrumbs.
 */
const screens: { path: string; name?: string; file: string; title: string; parent?: typeof products }[] = [
  { path: '', name: 'ShopProducts', file: 'ProductList', title: '공동구매' },
  {
    path: 'products/:productId',
    name: 'ShopProductDetail',
    file: 'ProductDetail',
    title: '상품 상세',
    parent: products,
  },
  { path: 'cart', name: 'ShopCart', file: 'CartForm', title: '장바구니', parent: products },
  { path: 'checkout', name: 'ShopOrderForm', file: 'OrderForm', title: '주문/결제', parent: cart },
  {
    path: 'checkout/:checkoutId',
    name: 'ShopCheckout',
    file: 'CheckoutDetail',
    title: '주문/결제',
    parent: cart,
  },
  { path: 'orders', name: 'ShopOrders', file: 'OrderList', title: '내 주문', parent: products },
  {
    path: 'orders/:orderId',
    name: 'ShopOrderDetail',
    file: 'OrderDetail',
    title: '주문 상세',
    parent: orders,
  },
  { path: ':pathMatch(.*)*', file: 'ShopNotFound', title: '페이지를 찾을 수 없습니다' },
]

/** Returns the shop's routes. While the shop is paused, every address shows a notice. */
const children = (isPaused: boolean, root: string, prefix = ''): RouteRecordRaw[] =>
  screens.map(({ path, name, file, title, parent }) => {
    // For example, the order form has the parent `cart`, so under the root `/shop` its trail is a
    // link to `/shop/cart` followed by its own title.
    const trail: BreadcrumbItem[] | undefined = parent && [
      { label: parent.label, to: `${root}/${parent.path}` },
      { label: title },
    ]
    // Names must be unique in the whole router, hence the prefix: `ShopCart` becomes
    // `CenterShopCart`. The catch-all row stays nameless in both trees.
    return {
      path,
      ...(name && { name: prefix + name }),
      component: page(`shop/pages/${isPaused ? 'ShopPaused' : file}`),
      meta: isPaused
        ? { title: '공동구매', public: true }
        : { title, public: true, ...(trail && { breadcrumb: trail }) },
    }
  })

/** The public shop. People who work in a centre are redirected to the shop inside it. */
export const shopRoutes = (isPaused: boolean): RouteRecordRaw => ({
  path: '/shop',
  component: frame('shop/pages/ShopLayout'),
  // `null` or `undefined` from the redirect lets the visitor in. Being on the parent, the guard
  // runs on entering the shop, not on moving between its screens.
  beforeEnter: (to) => shopCenterRedirect(to) ?? true,
  children: children(isPaused, '/shop'),
})

export const centerShopRoutes = (isPaused: boolean): RouteRecordRaw => ({
  path: 'shop',
  component: frame('shop/pages/ShopLayout'),
  meta: { embeddedShop: true },
  children: children(isPaused, '/center/:code/shop', 'Center'),
})
