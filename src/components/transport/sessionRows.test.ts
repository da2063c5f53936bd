import { expect, it } from 'vitest'
import type { TransportSession } from '@/api/transport'
import { isSessionValid, sessionBody, sessionRows } from './sessionRows'

const run = (
  id: number,
  kind: TransportSession['kind'],
  start_time: string,
  before?: number,
): TransportSession => ({
  id,
  kind,
  start_time,
  window_before_min: before,
})

it('lists one run for each time of a direction, and whether the other direction has one', () => {
  const runs = [
    run(1, 'boarding', '08:30:00', 30),
    run(2, 'off', '08:30:00'),
    run(3, 'boarding', '00:10:00', 30),
    run(4, 'boarding', '08:30:00'),
    run(5, 'both', '00:10:00'),
  ]
  expect(sessionRows(runs, 'boarding').map(({ session: _session, ...row }) => row)).toEqual([
    { time: '00:10', before: '30분', after: '0분', window: '23:40 ~ 00:10', pair: '-' },
    { time: '08:30', before: '30분', after: '0분', window: '08:00 ~ 08:30', pair: '하차 있음' },
  ])
  expect(sessionRows(runs, 'off').map(({ pair }) => pair)).toEqual(['탑승 있음'])
})

it('names a run by its direction and time, and refuses negative minutes', () => {
  const input = { start_time: '08:45', window_before_min: '', window_after_min: '10' }
  expect(sessionBody(input, 'boarding', '7')).toEqual({
    vehicle: '7',
    name: '탑승 08:45',
    kind: 'boarding',
    start_time: '08:45:00',
    window_before_min: 0,
    window_after_min: 10,
  })
  const isValid = (more: object) => isSessionValid({ ...input, ...more })
  expect(
    [{}, { window_before_min: '-1' }, { window_after_min: '1.5' }, { start_time: '' }].map(isValid),
  ).toEqual([true, false, false, false])
})
