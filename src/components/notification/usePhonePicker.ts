import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { CardNumber } from '@/api/cardNumber'
import { listFormerMembers, listMemberOptions } from '@/api/members'
import { listProspects } from '@/api/prospects'
import { useLoad } from '@/composables/useLoad'
import { isMobileNumber, type NotificationRecipient } from '@/utils/notificationRecipients'
import { formatPhoneNumber, phoneDigits } from '@/utils/phone'

type Kind = 'member' | 'prospect'
/** A person of the centre, with the number as it is displayed and as messages need it. */
interface PhonePerson {
  id: string
  /** Unique: a member and a prospect may have the same id. */
  key: string
  kind: Kind
  name: string
  detail: string
  /** The status of a person whom "select all" leaves out, such as "이용종료"; otherwise empty. */
  left: string
  shownTel: string
  /** Empty if no message can be sent to the number. */
  tel: string
  /** The text that is searched. */
  text: string
}
export const ALL_ON_ONE_PAGE = 0

/**
 * Finds members and prospects of a centre, page by page. The selection is kept when the user searches again, turns the page or
 * switches between the two.
 */
export function usePhonePicker(center: () => string, open: () => boolean) {
  const people = useLoad({
    key: center,
    open,
    read: readPeople,
    failure: '전화번호를 불러오지 못했습니다.',
    area: 'phone numbers',
  })
  const kind = ref<Kind>('member')
  const search = ref('')
  const size = ref(20)
  const askedPage = ref(1)
  const picks = shallowRef<PhonePerson[]>([])

  const isReady = computed(() => !people.loading.value && !people.error.value)
  const found = computed(() => {
    const term = search.value.trim().toLowerCase()
    return (people.data.value?.[kind.value] ?? []).filter(({ text }) => text.includes(term))
  })
  const pages = computed(() => (size.value ? Math.max(1, Math.ceil(found.value.length / size.value)) : 1))
  const page = computed({
    get: () => Math.min(askedPage.value, pages.value),
    set: (page) => (askedPage.value = page),
  })
  const rows = computed(() =>
    size.value ? found.value.slice((page.value - 1) * size.value, page.value * size.value) : found.value,
  )
  const pickedKeys = computed(() => new Set(picks.value.map(({ key }) => key)))
  const selectable = computed(() => found.value.filter(({ tel, left }) => tel && !left))
  const areAllPicked = computed(() => found.value.some(isPicked) && selectable.value.every(isPicked))

  watch([kind, search, size], () => (askedPage.value = 1))
  watch([center, open], ([, isOpen]) => isOpen && reset())
  return reactive({
    loading: people.loading,
    error: people.error,
    reload: people.reload,
    isReady,
    kind,
    search,
    size,
    page,
    pages,
    found,
    rows,
    picks,
    pickedHere: computed(() => picks.value.filter((person) => person.kind === kind.value).length),
    canPickAll: computed(() => isReady.value && (selectable.value.length > 0 || areAllPicked.value)),
    areAllPicked,
    isPicked,
    toggle,
    toggleAll,
    removeAt: (at: number) => (picks.value = picks.value.filter((_, index) => index !== at)),
    clear: () => (picks.value = []),
    recipients: () =>
      picks.value.map(({ id, name, tel, kind }): NotificationRecipient => ({
        name,
        tel,
        source: kind,
        ...(kind === 'member' && { members: [{ id, name }] }),
      })),
  })

  function isPicked({ key }: PhonePerson) {
    return pickedKeys.value.has(key)
  }

  function reset() {
    kind.value = 'member'
    search.value = ''
    askedPage.value = 1
    picks.value = []
  }

  function toggle(person: PhonePerson) {
    if (!person.tel) return
    picks.value = pickedKeys.value.has(person.key)
      ? picks.value.filter(({ key }) => key !== person.key)
      : [...picks.value, person]
  }

  /** Selects or deselects everybody found, on all pages. Former members are selected one by one. */
  function toggleAll() {
    if (areAllPicked.value) {
      const shown = new Set(found.value.map(({ key }) => key))
      picks.value = picks.value.filter(({ key }) => !shown.has(key))
    } else {
      const missing = selectable.value.filter(({ key }) => !pickedKeys.value.has(key))
      picks.value = [...picks.value, ...missing]
    }
  }
}

async function readPeople(center: string, signal: AbortSignal) {
  const [members, former, prospects] = await Promise.all([
    listMemberOptions(center, signal),
    listFormerMembers(center, signal),
    listProspects(center, signal),
  ])
  const gone = new Set(former)
  return {
    member: members.map((one) => toPerson('member', one, gone.has(String(one.id)) ? '이용종료' : '')),
    prospect: prospects.map((one) => toPerson('prospect', one, one.status === '종료' ? one.status : '')),
  }
}

interface Row {
  id: number | string
  name?: string | null
  tel?: string | null
  member_id?: CardNumber | null
}
function toPerson(kind: Kind, { id, name, tel, member_id }: Row, left: string): PhonePerson {
  const digits = phoneDigits(tel)
  const shownTel = formatPhoneNumber(tel) || (tel ?? '').trim()
  return {
    id: String(id),
    key: `${kind}:${id}`,
    kind,
    name: name ?? '',
    detail: kind === 'member' ? String(member_id ?? '') : '',
    left,
    shownTel,
    tel: isMobileNumber(digits) ? digits : '',
    // Includes the number as displayed and without hyphens.
    text: [name, tel, shownTel, digits].join('\n').toLowerCase(),
  }
}
