import { describe, expect, it } from 'vitest'
import { COLOR_SKINS } from '@/core/center/colorSkins'
import { mapSearchUrl, withAddress } from './address'
import { createItem, itemProblems, newsLine, titleOf } from './collections'
import { dnsRecords, domainStatus } from './domain'
import { homepageColorOptions } from './fields'
import { byteSize, trafficTiles } from './metrics'

describe('colours', () => {
  const [red, orange] = COLOR_SKINS.map(({ color }) => color) as [string, string]
  it.each([
    [red, [red, orange], ['빨강', '주황']],
    ['#2563eb', [red], ['빨강', '기존 파랑']],
    ['#123456', [], []],
  ])('with %s and %j', (current, allowed, labels) =>
    expect(homepageColorOptions(current, allowed).map(({ label }) => label)).toEqual(labels),
  )
  it('offers all colours without a list', () =>
    expect(homepageColorOptions(red)).toHaveLength(COLOR_SKINS.length))
})

it('clears the address details when the address changes', () => {
  const place = { address: '서울 마포구 월드컵로 12', address_detail: '2층', map_url: '' }
  expect(withAddress(place, ' 서울 마포구 월드컵로 12 ')).toMatchObject({ address_detail: '2층' })
  expect(withAddress(place, '서울 은평구 1/2')).toEqual({
    address: '서울 은평구 1/2',
    address_detail: '',
    map_url: `https://map.naver.com/p/search/${encodeURIComponent('서울 은평구 1/2')}`,
  })
  expect(mapSearchUrl(' ')).toBe('')
})

it('labels items by their filled fields, and news by their date in Korea', () => {
  const item = createItem('links', 4)
  expect(item).toEqual({ label: '', url: '', channel: 'other', is_visible: true, sort_order: 4 })
  expect([titleOf(item), titleOf({ ...item, caption: '설명' })]).toEqual(['갤러리 사진', '설명'])
  const news = { ...item, created_at: '2026-03-01T20:00:00Z' }
  expect([
    newsLine({ ...news, is_pinned: true }, '2026-03-02'),
    newsLine({ ...news, publish_date: '2026-03-03' }, '2026-03-02'),
  ]).toEqual(['상단 고정 · 2026-03-02', '2026-03-03 게시 예정'])
})

it.each([
  ['links', { label: ' ', url: 'abc' }, ['label', 'url']],
  ['links', { label: '블로그', url: 'https://blog.example.com' }, []],
  ['banners', { title: '휴무', start_date: '2026-02-08', end_date: '2026-02-01' }, ['end_date']],
] as const)('returns the errors of %s with %j', (kind, values, fields) =>
  expect(Object.keys(itemProblems(kind, { ...createItem(kind, 0), ...values }))).toEqual(fields),
)

it.each([
  [undefined, '0 B'],
  [1536, '1.5 KB'],
  [1_048_576, '1 MB'],
  [2 ** 50, '1,024 TB'],
])('formats %s bytes', (bytes, text) => expect(byteSize(bytes)).toBe(text))

it('shows dashes when traffic isn’t measured', () => {
  const values = (status: string) => trafficTiles({ status, requests: 12_345 }).map(({ value }) => value)
  expect(values('not_configured')).toEqual(['—', '—', '—', '—'])
  expect(values('active')).toEqual(['0 B', '0 B', '12,345', '0'])
})

it('lists the DNS records of a domain, without empty ones', () => {
  const validation_records = [
    { txt_name: '_a', txt_value: '1' },
    { name: '_b' },
    { name: '_c', value: '2', type: 'CNAME' },
  ]
  const domain = { hostname: 'www.example.com', status: 'new', validation_records }
  expect(dnsRecords(domain, 'connect.example.com')).toEqual([
    { type: 'CNAME', name: 'www.example.com', value: 'connect.example.com' },
    { type: 'TXT', name: '_a', value: '1' },
    { type: 'CNAME', name: '_c', value: '2' },
  ])
  expect(domainStatus(domain.status)).toBe('확인 필요')
})
