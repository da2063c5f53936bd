/*
 * Builds 46 sample portfolio works, reading the member table first because each work stores a
 * member id. Remainders of the row number pick the title, lessons, files and publication. The
 * asset factories run once per use.
 */
import type { PortfolioAsset } from '../../src/extensions/portfolios/records'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { members } from './members'

export interface StoredWork {
  id: number
  /** The client creates this id. */
  key: string
  revision: number
  member: number
  lesson_ids: number[]
  title: string
  date: string
  description: string
  published: boolean
  assets: PortfolioAsset[]
}

/**
 * Keeps counting across table builds, so assets don't repeat an id. The first uses 620001, apart
 * from the 610000 range of the work keys.
 */
let serial = 0
const asset = (name: string, by: Partial<PortfolioAsset>): PortfolioAsset => ({
  id: uuidOf(620_000 + ++serial),
  name,
  kind: 'file',
  size: 48_200,
  ...by,
})
const PICTURE = { mime_type: 'image/png' }
/**
 * These are functions because ready-made lists would give several works the same asset ids.
 */
const ASSETS: (() => PortfolioAsset[])[] = [
  () => [asset('봄 풍경.png', PICTURE)],
  () => [
    asset('태극 1장.mp4', { mime_type: 'video/mp4', size: 23_400_000, from_assignment: true }),
    asset('심사평.pdf', { mime_type: 'application/pdf', size: 182_000 }),
  ],
  () => [asset('발표회 영상', { kind: 'link', url: 'https://video.example.com/winter' })],
  () => [asset('낭독 연습.wav', { mime_type: 'audio/wav', size: 900 })],
]
const TITLES = ['봄 풍경 수채화', '태극 1장 발표', '겨울 발표회', '동시 낭독', '가족 캐릭터 만들기']

/** Works of both children of the sample family, published and not, with every kind of file. */
export const portfolioWorks = table<StoredWork>('portfolio works', (make) => {
  const people = make.rows(members).rows
  return make.list(46, (id) => {
    // Rows up to 6 alternate between members 15 (odd) and 12 (even), so row 4, which combines all
    // five assets, belongs to member 12.
    const member = id <= 6 ? [12, 15][id % 2]! : people[(id * 11) % people.length]!.id
    return {
      id,
      key: uuidOf(610_000 + id),
      revision: 1,
      member,
      lesson_ids: id % 3 ? [2] : [],
      title:
        id === 5
          ? '가을 운동회에서 친구들과 함께 준비한 단체 시범 영상과 연습 과정을 담은 사진 모음 (초등부 저학년, 첫 번째 무대)'
          : TITLES[id % TITLES.length]!,
      date: make.day(-id * 6),
      description: id % 4 ? '' : '처음으로 끝까지 완성했습니다.\n다음에는 배경도 그려 보고 싶다고 합니다.',
      published: id % 2 === 0 || id === 1,
      assets: id === 4 ? ASSETS.flatMap((make) => make()) : ASSETS[id % ASSETS.length]!(),
    }
  })
})
