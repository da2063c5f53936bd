export interface TripValues {
  title: string
  /** "2026-05-14" */
  date: string
}
export interface Trip extends TripValues {
  id: number
  /** Changes with each save. */
  revision: number
  state: 'planned' | 'done'
}

export const STATES = [
  { value: '', label: '전체' },
  { value: 'planned', label: '예정' },
  { value: 'done', label: '다녀옴' },
]
export const stateText = ({ state }: Trip) => STATES.find(({ value }) => value === state)?.label ?? ''
