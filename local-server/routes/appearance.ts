import type { Subsystem } from '../core/server'
import { appearances } from '../tables/appearance'

export default ((on) => {
  on('GET /center/appearance/', ({ world, center }) =>
    world.rows(appearances).rows.find(({ center_code }) => center_code === center),
  )
}) satisfies Subsystem
