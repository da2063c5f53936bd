import { extensions, type Extension, type ExtensionId } from '@/utils/extensions'

const described: Extension = {
  title: '체험학습',
  page: 'Trips',
  icon: 'i-lucide-bus',
  lesson: { title: '체험학습', place: 8 },
  member: { label: '체험학습 이력', records: (member) => ({ name: 'Trips', query: { member } }) },
}

/** Only needed while this is an example: entries in `src/utils/extensions.ts` have valid ids. */
export const trips = 'trips' as ExtensionId
extensions[trips] = described
