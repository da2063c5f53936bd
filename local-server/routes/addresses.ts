import type { Address } from '../../src/api/addresses'
import type { Subsystem } from '../core/server'

const ROADS = [
  { road: '새솔로', dong: '새솔동', zip_code: '10101' },
  { road: '참누리길', dong: '누리동', zip_code: '10102' },
]
const addresses: Address[] = ROADS.flatMap(({ road, dong, zip_code }) =>
  Array.from({ length: 12 }, (_, index) => ({
    road_address: `한빛특별시 가온구 ${road} ${index + 1}`,
    jibun_address: `한빛특별시 가온구 ${dong} ${100 + index}-${index + 1}`,
    zip_code,
    building_name: index % 4 ? '' : `${dong} 상가`,
  })),
)

export default ((on) => {
  on('GET /common/address/search/', ({ query }) => {
    const words = (query.get('keyword') ?? '').split(/\s+/)
    const found = addresses.filter((address) => {
      const text = Object.values(address).join(' ')
      return words.every((word) => text.includes(word))
    })
    const [page, size] = [Number(query.get('page')), Number(query.get('size'))]
    return {
      items: found.slice((page - 1) * size, page * size),
      page,
      total_pages: Math.ceil(found.length / size),
      has_previous: page > 1,
      has_next: page * size < found.length,
    }
  })
}) satisfies Subsystem
