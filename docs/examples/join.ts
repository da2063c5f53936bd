import { routes } from '@/router/routes'
import { withKeys } from '@/router/keys'
import { WRITES } from '../../local-server/core/contract'
import { areas } from '../../local-server/index'
import * as lostItems from './lost-items/local-server/routes/lostItems'
import { lostItemRoutes } from './lost-items/src/router/lostItem'
import * as trips from './trips/local-server/routes/trips'
import { tripRoutes } from './trips/src/router/extensions/trips'

/** The examples' lines of `local-server/core/contract.ts`. */
const writes = {
  'POST /lost-item/': 'name status',
  'PATCH /lost-item/{id}/': 'name status',
  'POST /trips/trips/': 'title date request_id',
  'PATCH /trips/trips/{id}/': 'title date revision request_id',
  'POST /trips/trips/{id}/delete/': 'request_id',
}
for (const [route, fields] of Object.entries(writes)) WRITES[route] ??= fields

// The examples' tests look for these files at their places in the product. Keep files that somebody has copied there.
areas['./routes/lostItems.ts'] ??= lostItems
areas['./routes/trips.ts'] ??= trips
const center = routes.find(({ path }) => path === '/center/:code')!.children!
for (const route of withKeys([...lostItemRoutes, ...tripRoutes]))
  if (!center.some(({ path }) => path === route.path)) center.push(route)
