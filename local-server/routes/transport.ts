import type { BoardingPlan, Vehicle } from '../../src/api/transport'
import type { Subsystem } from '../core/server'

const VEHICLES: Vehicle[] = [{ id: 1, name: '1호차' }, { id: 2, name: '2호차' }, { id: 3 }]

/** Out of order, with vehicles by key and by record, and days on which somebody only boards or only gets off. */
const PLANS: BoardingPlan[] = [
  {
    id: 1,
    day: 'FRI',
    vehicle: 2,
    boarding_time: '16:40:00',
    get_on_place: '새솔중 정문',
    get_off_place: '한빛로 12',
  },
  { id: 2, day: '월', vehicle: 1, boarding_time: '14:20:00', get_on_place: '가온초 후문' },
  { id: 3, day: '수', off_vehicle: { id: 1, name: '1호차' }, get_off_place: '한빛로 12' },
  {
    id: 4,
    day: 'tue',
    vehicle: 3,
    boarding_time: '14:20:00',
    get_on_place: '가온초등학교 후문 건너편 버스 정류장 (비 오는 날은 정문 앞 문구점)',
    off_vehicle: 1,
    get_off_place: '한빛로 12',
  },
]

const routes: Subsystem = (on) => {
  on('GET /transport/vehicle/', () => VEHICLES)
  on('GET /transport/plan/', (call) => (Number(call.query.get('member')) % 4 === 1 ? PLANS : []))
}
export default routes
