import { useCreation } from '@/composables/useCreation'

interface Listed {
  title: string
  counts: { total: number }
}
/** What lists tell of a record by its own names, its members by their number; `body` stands for all the rest. */
type Sent = { title: string; members: number; body: string } & Record<string, unknown>

/** `useCreation` for a form that makes a record for chosen members: after an edit it is looked for in their list. */
export function useRecordCreation<Made extends Listed>(options: {
  list: (params: { search: string }) => Promise<{ results: Made[] }>
  /** Of the form's leave guard. */
  canLeave: () => boolean | Promise<boolean>
  show: (made: Made) => unknown
  repeat: () => unknown
}) {
  const { list, canLeave, show, repeat } = options
  return useCreation({
    isKeyed: true,
    find: async ({ title }: Sent) => (await list({ search: title.trim() })).results,
    valuesOf: (made, { body }) => ({ ...made, members: made.counts.total, body }),
    show: async (made, isComplete) => (isComplete || (await canLeave())) && show(made),
    repeat,
  })
}
