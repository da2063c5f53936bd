import { routes } from '@/router/routes'
import { withKeys } from '@/router/keys'
import { areas } from '../../local-server/index'
import * as lostItems from './lost-items/local-server/routes/lostItems'
import { lostItemRoutes } from './lost-items/src/router/lostItem'
import * as trips from './trips/local-server/routes/trips'
import { tripRoutes } from './trips/src/router/extensions/trips'

// The examples' tests look for these files at their places in the product. Keep files that somebody has copied there.
areas['./routes/lostItems.ts'] ??= lostItems
areas['./routes/trips.ts'] ??= trips
const center = routes.find(({ path }) => path === '/center/:code')!.children!
for (const route of withKeys([...lostItemRoutes, ...tripRoutes]))
  if (!center.some(({ path }) => path === route.path)) center.push(route)
