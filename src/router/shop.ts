import type { RouteRecordRaw } from 'vue-router'
import { settings } from '@/core/settings'
import { shopCenterRedirect } from '@/core/center/shopCenter'
import type { BreadcrumbItem } from './meta'
import { frame, page } from './page'

const products: BreadcrumbItem = { label: '공동구매', to: '/shop/' }
const cart: BreadcrumbItem = { label: '장바구니', to: '/shop/cart' }
const orders: BreadcrumbItem = { label: '내 주문', to: '/shop/orders' }

const screens: { path: string; name?: string; file: string; title: string; parent?: BreadcrumbItem }[] = [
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

/** While the shop is paused, each of its addresses stays and shows the notice about it. */
const children = (prefix = ''): RouteRecordRaw[] =>
  screens.map(({ path, name, file, title, parent }) => ({
    path,
    ...(name && { name: prefix + name }),
    component: page(settings.shopPaused ? 'shop/pages/ShopPaused' : `shop/pages/${file}`),
    meta: settings.shopPaused
      ? { title: '공동구매', public: true }
      : { title, public: true, ...(parent && { breadcrumb: [parent, { label: title }] }) },
  }))

/** For anyone; who works in a centre is led on to the shop inside it. */
export const shopRoutes: RouteRecordRaw = {
  path: '/shop',
  component: frame('shop/pages/ShopLayout'),
  beforeEnter: (to) => shopCenterRedirect(to) ?? true,
  children: children(),
}

export const centerShopRoutes: RouteRecordRaw = {
  path: 'shop',
  component: frame('shop/pages/ShopLayout'),
  meta: { embeddedShop: true },
  children: children('Center'),
}
