import { extensions, type Extension, type ExtensionId } from '@/utils/extensions'

const described: Extension = {
  title: '체험학습',
  page: 'Trips',
  icon: 'i-lucide-bus',
  lesson: { title: '체험학습', place: 8 },
  member: { label: '체험학습 이력', records: (member) => ({ name: 'Trips', query: { member } }) },
}

/** Only an example adds its entry itself: in `src/utils/extensions.ts` it stands with the others, and its id is known. */
export const trips = 'trips' as ExtensionId
extensions[trips] = described
