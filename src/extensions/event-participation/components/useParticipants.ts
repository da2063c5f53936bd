import { computed, reactive } from 'vue'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { readIfPossible } from '@/core/readIfPossible'
import { ClientError } from '@/utils/clientError'
import { digitsOnly } from '@/utils/digits'
import { sameValue } from '@/utils/sameValue'
import type { toMemberSelection } from '@/components/shared/personPicker'
import { eventParticipationApi as api, type NewPerson } from '../api'
import type { EventPerson, EventTeam, ParticipationEvent } from '../records'

type Target = { person_id: number } | { team_id: number }
/** A guest, who can't be removed from an event again. `id` is missing until the guest has been created. */
type Outsider = Pick<EventPerson, 'name' | 'phone'> & { id?: number }
type Team = { id?: number; name: string; people: number[] }

/**
 * Adds participants to an event in steps: the people, their team if there is one, and their entries. After a
 * failure the next attempt continues with the failed step. Guests and teams are never created twice; later
 * corrections update them.
 */
export function useParticipants(options: {
  code: string
  event: () => ParticipationEvent
  /** Called with the event after each step. */
  refresh: (event: ParticipationEvent) => unknown
  memberText: (text: string) => string
}) {
  const { code, event, refresh, memberText } = options
  const form = reactive({
    mode: 'member' as 'member' | 'external' | 'existing',
    members: [] as ReturnType<typeof toMemberSelection>[],
    name: '',
    phone: '',
    division_id: event().divisions[0]?.id ?? '',
    content: '',
    team_name: '',
    /** Members of a new team, chosen from existing participants. */
    team_people: [] as number[],
    /** Id of an existing participant or team. */
    existing: undefined as number | undefined,
    separate: false,
  })
  const isTeam = computed(() => event().divisions.find(({ id }) => id === form.division_id)?.mode === 'team')
  /** Members who were added to the event before a later step failed. */
  let members: { key: string; people: EventPerson[] } | undefined
  const outsider = keptOnce<Outsider>(saveOutsider)
  const team = keptOnce<Team>(saveTeam)
  /** The team that `addTeam` creates. */
  const registered = keptOnce<Team>(saveTeam)
  return { form, isTeam, add, addTeam }

  async function add() {
    const targets = form.mode === 'existing' ? existing() : await newTargets()
    const { division_id, content, separate } = form
    const answer = await api.addEntries(code, event().id, {
      skip_existing: form.mode === 'member',
      items: targets.map((target) => ({ division_id, ...target, content, separate })),
    })
    return { ...answer, withdrawn: answer.skipped_count ? await withdrawnAmong(targets) : [] }
  }

  /** Returns withdrawn entries of the people to add. The server skips these people, because they already have an entry. */
  async function withdrawnAmong(targets: Target[]) {
    const asked = { registration: 'cancelled', division_id: form.division_id, page: 1, page_size: 100 }
    const gone = await readIfPossible((signal) => api.entries(code, event().id, asked, signal))
    return (gone?.results ?? []).filter(({ team_id, people }) =>
      targets.some((one) => ('team_id' in one ? one.team_id === team_id : one.person_id === people[0]?.id)),
    )
  }

  function existing(): Target[] {
    const { existing: id } = form
    if (!id) throw new ClientError('참가자 또는 팀을 선택해 주세요.')
    return [isTeam.value ? { team_id: id } : { person_id: id }]
  }

  async function newTargets(): Promise<Target[]> {
    const isNobody = form.mode === 'member' ? !form.members.length : !form.name.trim()
    if (isNobody)
      throw new ClientError(
        form.mode === 'member' ? memberText('참가할 회원을 선택해 주세요.') : '참가자 이름을 입력해 주세요.',
      )
    if (isTeam.value && !form.team_name.trim()) throw new ClientError('팀명을 입력해 주세요.')
    const people = form.mode === 'member' ? await bringMembers() : [await bringOutsider()]
    return isTeam.value ? [{ team_id: await bringTeam(people) }] : people.map(({ id }) => ({ person_id: id }))
  }

  async function bringMembers() {
    const people = form.members.map(({ member_id }) => ({ member_id: Number(member_id) }))
    const key = JSON.stringify(people)
    if (members?.key !== key) members = { key, people: await create(people) }
    return members.people
  }

  async function bringOutsider() {
    const { name, phone } = form
    const known = knownOutsider()
    return known && known.id !== outsider.id() ? known : outsider.save({ name, phone })
  }

  /**
   * Finds a guest of the event with the same name and phone number: one from another division, or one who was added before the
   * user closed the dialog after a failure.
   */
  function knownOutsider() {
    const name = form.name.trim()
    const number = digitsOnly(form.phone)
    return event().people.find(
      (one) => !one.member_id && one.name.trim() === name && !!number && digitsOnly(one.phone) === number,
    )
  }

  async function create(people: NewPerson[]) {
    const answer = await api.addPeople(code, event().id, people)
    refresh(answer.event)
    return answer.people
  }

  async function bringTeam(members: Pick<EventPerson, 'id'>[]) {
    const people = members.map(({ id }) => id)
    const name = form.team_name
    // Use the team if it exists: the user may have closed the dialog after a later step failed.
    const known = event().teams.find((one) => one.name === name && sameValue(idsOf(one), people))
    return known && known.id !== team.id() ? known.id : (await team.save({ name, people })).id
  }

  /** Creates a team of existing participants and selects it. */
  async function addTeam() {
    if (!form.team_name.trim()) throw new ClientError('팀명을 입력해 주세요.')
    form.existing = (await registered.save({ name: form.team_name, people: form.team_people })).id
    form.team_people = []
    registered.forget()
  }

  async function saveOutsider({ id, name, phone }: Outsider) {
    if (id === undefined) return { name, phone, id: (await create([{ name, phone }]))[0]!.id }
    const { revision } = await api.event(code, event().id)
    await api.updatePerson(code, event().id, id, { revision, name, phone })
    await showCorrected()
    return { id, name, phone }
  }

  async function saveTeam({ id, name, people }: Team) {
    if (id === undefined) {
      const answer = await api.addTeam(code, event().id, { name, people })
      refresh(answer.event)
      return { id: answer.team.id, name, people }
    }
    const latest = (await api.event(code, event().id)).teams.find((one) => one.id === id)!
    const representative = people.find((person) => person === latest.representative) ?? null
    await api.updateTeam(code, event().id, { id, revision: latest.revision, name, people, representative })
    await showCorrected()
    return { id, name, people }
  }
  /**
   * Loads the event after a guest or team was updated, since that response doesn't contain it. A failure is ignored, because the
   * update has been saved.
   */
  function showCorrected() {
    return api.event(code, event().id).then(refresh, () => undefined)
  }
}

const idsOf = ({ people }: EventTeam) => people.map(({ id }) => id)

/**
 * Creates a record with the first call and updates it with later ones, even after a request without a
 * response.
 */
function keptOnce<Form extends { id?: number }>(send: (form: Form) => Promise<Form & { id: number }>) {
  let kept: (Form & { id: number }) | undefined
  const saves = createSavesInOrder({ send, follow: (stored) => void (kept = stored) })
  return {
    id: () => kept?.id,
    async save(values: Omit<Form, 'id'>) {
      const write = () => ({ ...values, id: kept?.id }) as Form
      if (!kept || saves.isUnanswered.value || !sameValue(kept, write())) kept = await saves.save(write)
      return kept
    },
    /** Makes the next call create a new record. */
    forget: () => void (kept = undefined),
  }
}
