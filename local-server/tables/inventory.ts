/*
 * Creates a consistent sample stock: items with quantities for each place, assignments to people,
 * and the operations that lead to both. The quantities and assignments are made up first, and the
 * history is then calculated backwards from them. A change to the sample items or assignments
 * therefore flows into the history, as long as the first balance of an item is the main store.
 */
import type {
  InventoryAssignment,
  InventoryCategory,
  InventoryItem,
  InventoryOperation,
  ItemBalance,
} from '../../src/extensions/inventory/records'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { employees } from './employees'
import { members } from './members'

/**
 * The sample balances and operations repeat 창고 and 1강의실 as plain text, so renaming a place here
 * doesn't rename it there.
 */
export const inventorySettings = table(
  'inventory settings',
  () => [{ id: 1, revision: 1, locations: ['창고', '1강의실', '준비실', '2층 복도'] }],
  () => [{ id: 1, revision: 1, locations: [] }],
)

/**
 * Fields of the client's item that aren't stored as they are. Balances come back in StoredItem,
 * without ids.
 */
type Computed = 'available' | 'borrowed' | 'unavailable' | 'total' | 'low' | 'locations' | 'balances'
export interface StoredItem extends Omit<InventoryItem, Computed | 'id'> {
  id: number
  balances: Omit<ItemBalance, 'id'>[]
}
export interface StoredAssignment extends Omit<
  InventoryAssignment,
  'id' | 'item_name' | 'specification' | 'unit' | 'overdue'
> {
  id: number
  item_id: number
  recipient_id: number
}
/** How an operation changed the quantities, so that it can be undone. */
export interface Effect {
  /**
   * Signed differences, not resulting amounts: lending two items from a place is an available of
   * -2 there.
   */
  balances: Omit<ItemBalance, 'id'>[]
  /** Ids of the assignments that the operation created. */
  made?: number[]
  /** The assignment from which items were returned. */
  taken?: { assignment: number; quantity: number }
}
export interface StoredOperation extends Omit<
  InventoryOperation,
  'id' | 'item_name' | 'unit' | 'can_reverse'
> {
  id: number
  item_id: number
  effect: Effect
}

const GOODS: [name: string, category: InventoryCategory, unit: string, specification: string][] = [
  ['태권도 도복', 'equipment', '벌', '140호'],
  ['미트', 'teaching', '개', '성인용'],
  ['글러브', 'teaching', '켤레', '10온스'],
  ['피아노 기초 교재', 'book', '권', '1권'],
  ['색연필', 'supply', '세트', '24색'],
  ['보호대', 'teaching', '개', '소형'],
  ['무선 스피커', 'equipment', '대', ''],
  ['물티슈', 'supply', '팩', '100매'],
  ['영어 독해 교재', 'book', '권', '초급'],
  ['줄넘기', 'teaching', '개', '어린이용'],
]

/** Returns a sample item: with a large or small stock, damaged, lent or archived. */
const itemAt = (id: number): StoredItem => {
  // The ten goods repeat with a round number. Id 14 takes the fourth entry in round 1 and is named
  // '피아노 기초 교재 2차'; ids 1 to 10 keep the plain name.
  const [name, category, unit, specification] = GOODS[(id - 1) % GOODS.length]!
  const round = Math.floor((id - 1) / GOODS.length)
  const isArchived = id === 43 || id === 44
  // The main store has to come first, since the history treats the first balance as the source of
  // the others. Id 4 gets 3 available and 2 unavailable there, below its minimum of 5 available.
  // Id 9 gets 35 in the store, 6 in the classroom and 1 without a named place.
  return {
    id,
    revision: 1,
    name: round ? `${name} ${round + 1}차` : name,
    category,
    unit,
    specification,
    minimum: id % 3 ? 5 : null,
    note: id === 3 ? '벨크로가 잘 붙는지 확인하고 빌려주세요.' : '',
    archived: isArchived,
    photo: '',
    balances: isArchived
      ? []
      : [
          {
            location: '창고',
            available: id % 7 === 4 ? 3 : 12 + ((id * 7) % 40),
            unavailable: id % 4 ? 0 : 2,
          },
          ...(id % 2 ? [{ location: '1강의실', available: id % 7 === 4 ? 0 : 6, unavailable: 0 }] : []),
          ...(id % 9 ? [] : [{ location: '', available: 1, unavailable: 0 }]),
        ],
  }
}
export const inventoryItems = table('inventory items', (make) => make.list(44, itemAt))

/**
 * Member and employee ids come from separate tables and can be equal, so a recipient is identified
 * by kind and id together.
 */
const peopleOf = (make: Sample) => [
  ...make
    .rows(members)
    .rows.slice(0, 20)
    .map(({ id, name, member_id }) => ({ kind: 'member' as const, id, name, number: String(member_id) })),
  ...make
    .rows(employees)
    .rows.slice(0, 2)
    .map(({ id, name }) => ({ kind: 'staff' as const, id, name: name ?? '', number: String(id) })),
]

/** Items handed out and lent: also returned ones, overdue ones and partly returned ones. */
export const inventoryAssignments = table<StoredAssignment>('inventory assignments', (make) => {
  const people = peopleOf(make)
  // Without people, the remainder below would be NaN and destructuring the missing person would
  // throw.
  if (!people.length) return []
  return make.list(30, (id) => {
    const { kind, id: recipient_id, name, number } = people[(id * 3) % people.length]!
    const isLoan = id % 2 === 0
    // Loans are of two items and issues of one. Multiples of 6 are always loans and have one item
    // left; the other multiples of 5 are fully returned. The check for 6 comes first, so id 30 is
    // partly returned. Loans 4, 12, 20 and 28 were due two days ago, while 8, 16 and 24 are due in
    // a week.
    return {
      id,
      item_id: (id % 10) + 1,
      kind: isLoan ? 'loan' : 'issue',
      recipient_kind: kind,
      recipient_id,
      recipient_name: name,
      recipient_number: number,
      quantity: isLoan ? 2 : 1,
      remaining: id % 6 === 0 ? 1 : id % 5 === 0 ? 0 : isLoan ? 2 : 1,
      location: '창고',
      date: make.day(id - 40),
      due_date: isLoan && id % 4 === 0 ? make.day(id % 8 ? -2 : 7) : '',
      cancelled: false,
    }
  })
})

type Change = Pick<StoredOperation, 'item_id' | 'action' | 'quantity' | 'date' | 'details' | 'effect'>
const at = (location: string, available: number, unavailable = 0) => ({ location, available, unavailable })

/** History of the sample items. Its operations add up to the current quantities, for each place and in total. */
export const inventoryOperations = table<StoredOperation>('inventory operations', (make) => {
  const given = make.rows(inventoryAssignments).rows
  // Works back from the current stock to the opening quantity. Item 4 holds 3 + 2 and has 3 handed
  // out, so it is created with 8; damage moves 2 to unavailable and three issues take 1 each,
  // which leaves 3 available and 2 unavailable.
  const arrived = make.rows(inventoryItems).rows.flatMap(({ id, balances }): Change[] => {
    // Archived items have no balances, so store is undefined and their only operation is a
    // creation with quantity 0.
    const [store, ...others] = balances
    const held = balances.reduce((sum, place) => sum + place.available + place.unavailable, 0)
    const out = given.reduce((sum, { item_id, remaining }) => sum + (item_id === id ? remaining : 0), 0)
    const entry = (action: Change['action'], quantity: number, day: number, effect: Effect['balances']) => ({
      item_id: id,
      action,
      quantity,
      date: make.day(day),
      details: { location: '창고' },
      effect: { balances: effect },
    })
    const broken = store?.unavailable ?? 0
    // Everything arrives in the main store and is then moved on. Only the first place may have
    // unavailable stock: it is the only one that gets a damage entry, and moves carry just the
    // available count. These days lie before the first assignment.
    return [
      entry('create', held + out, -60, []),
      ...others.map(({ location, available: count }) => ({
        ...entry('move', count, -58, [at('창고', -count), at(location, count)]),
        details: { location: '창고', destination: location },
      })),
      ...(broken ? [entry('damage', broken, -50, [at('창고', -broken, broken)])] : []),
    ]
  })
  // Each assignment takes its full quantity out, and a second operation brings back what is no
  // longer outstanding. Loan 6 gives -2 and then +1, which matches its remaining 1.
  const handedOut = given.flatMap((row): Change[] => {
    const { id, item_id, kind, quantity, remaining, date, recipient_name, location } = row
    const back = quantity - remaining
    const entry = { item_id, date, details: { location } }
    // The effect links both operations to the assignment, through made for the one that created it
    // and through taken for the return.
    return [
      {
        ...entry,
        action: kind,
        quantity,
        details: { location, recipients: [recipient_name] },
        effect: { balances: [at(location, -quantity)], made: [id] },
      },
      ...(back
        ? [
            {
              ...entry,
              action: kind === 'loan' ? ('return' as const) : ('recover' as const),
              quantity: back,
              effect: { balances: [at(location, back)], taken: { assignment: id, quantity: back } },
            },
          ]
        : []),
    ]
  })
  // Ids follow the array, item by item and then assignment by assignment, so they don't give the
  // order of the dates.
  return [...arrived, ...handedOut].map((entry, index) => ({
    id: index + 1,
    note: '',
    actor_name: '김대표',
    reversed: false,
    ...entry,
  }))
})
