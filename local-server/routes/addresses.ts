import type { Subsystem } from '../core/server'

const STREETS = [
  ['경기도 화성시 새솔로', '경기도 화성시 새솔동', 18],
  ['경기도 화성시 새솔중앙길', '경기도 화성시 새솔동', 9],
  ['서울특별시 가온구 한결로', '서울특별시 가온구 다온동', 12],
] as const

/** Invented addresses, some with a building, one without a road name. */
const ADDRESSES = STREETS.flatMap(([road, area, count], street) =>
  Array.from({ length: count }, (_, index) => ({
    road_address: street === 2 && index === 0 ? '' : `${road} ${index * 8 + 4}`,
    jibun_address: `${area} ${120 + index}-${street + 1}`,
    zip_code: String(18200 + street * 100 + index),
    building_name: index % 4 === 1 ? ['새솔마을 1단지', '한마음회관', '다온도서관'][street] : '',
  })),
)

const routes: Subsystem = (on) => {
  on('GET /common/address/search/', ({ query }) => {
    const words = (query.get('keyword') ?? '').split(/\s+/).filter(Boolean)
    const found = ADDRESSES.filter((address) => {
      const text = Object.values(address).join(' ')
      return words.every((word) => text.includes(word))
    })
    const size = Number(query.get('size') ?? 10)
    const page = Number(query.get('page') ?? 1)
    const pages = Math.ceil(found.length / size)
    return {
      items: found.slice((page - 1) * size, page * size),
      page,
      total_pages: pages,
      has_previous: page > 1,
      has_next: page < pages,
    }
  })
}
export default routes
