import { unzipSync } from 'fflate'
import { expect, it } from 'vitest'
import { cardNumber } from '@/api/cardNumber'
import {
  attendanceCardFileName,
  attendanceCardNumber,
  packAttendanceCards,
  renderAttendanceCard,
} from './attendanceCards'

const member = (name: string, number: string | number = 1234) => ({
  id: 1,
  name,
  member_id: cardNumber(number),
})

it.each([
  [' 01234 ', '01234'],
  [1234, '1234'],
  ['123', null],
  ['123456', null],
  ['12a4', null],
])('prints the number "%s" as %s', async (number, printed) => {
  expect(attendanceCardNumber({ member_id: cardNumber(number) })).toBe(printed)
  if (!printed)
    await expect(renderAttendanceCard(member('하늘', number))).rejects.toThrow('회원번호를 확인해 주세요.')
})

it.each([
  ['하늘', '하늘_1234_qr.png'],
  ['김/하:늘', '김_하_늘_1234_qr.png'],
  ['', '회원_1234_qr.png'],
  ['가'.repeat(60), `${'가'.repeat(50)}_1234_qr.png`],
])('names the card of "%s"', (name, file) => expect(attendanceCardFileName(member(name), 'qr')).toBe(file))

it('saves one card as a picture and several as an archive in their order', async () => {
  const images = ['data:image/png;base64,AQI=', 'data:image/png;base64,Aw==']
  const one = await packAttendanceCards({
    members: [member('하늘')],
    images: images.slice(0, 1),
    format: 'qr',
  })
  expect(one).toEqual({ name: '하늘_1234_qr.png', contents: new Uint8Array([1, 2]) })

  const members = [member('하늘'), member('하늘')]
  const both = await packAttendanceCards({ members, images, format: 'qr' })
  expect(both.name).toBe('출석카드_qr_2명.zip')
  expect(unzipSync(both.contents)).toEqual({
    '001_하늘_1234_qr.png': new Uint8Array([1, 2]),
    '002_하늘_1234_qr.png': new Uint8Array([3]),
  })
})
