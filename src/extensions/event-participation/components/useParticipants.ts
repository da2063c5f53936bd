import { computed, reactive } from 'vue'
import { ClientError } from '@/utils/clientError'
import { digitsOnly } from '@/utils/digits'
import type { toMemberSelection } from '@/components/shared/personPicker'
import { eventParticipationApi as api, type NewPerson } from '../api'
import type { EventPerson, ParticipationEvent } from '../records'

type Target = { person_id: number } | { team_id: number }

/**
 * Brings people into an event, in steps: the people, their team where there is one, and what they take part in. When a step
 * fails, the next attempt goes on with it: nobody and no team is made twice, and what was corrected meanwhile is corrected.
 */
export function useParticipants(options: {
  code: string
  event: () => ParticipationEvent
  /** What a step has made of the event. */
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
    /** Of a new team of people who take part already. */
    team_people: [] as number[],
    /** A person or a team who takes part already. */
    existing: undefined as number | undefined,
    separate: false,
  })
  const isTeam = computed(() => event().divisions.find(({ id }) => id === form.division_id)?.mode === 'team')
  /** What earlier attempts have done. */
  let members: { key: string; people: EventPerson[] } | undefined
  let outsider: Pick<EventPerson, 'id' | 'name' | 'phone'> | undefined
  let team: { id: number; name: string; of: string } | undefined
  return { form, isTeam, add, addTeam }

  async function add() {
    const targets = form.mode === 'existing' ? existing() : await newTargets()
    const { division_id, content, separate } = form
    return api.addEntries(code, event().id, {
      skip_existing: form.mode === 'member',
      items: targets.map((target) => ({ division_id, ...target, content, separate })),
    })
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

  /** Nothing can remove people from an event: one who was made already is corrected instead. */
  async function bringOutsider() {
    const { name, phone } = form
    const known = knownOutsider()
    if (known && known.id !== outsider?.id) return known
    if (!outsider) {
      const [made] = await create([{ name, phone }])
      outsider = { id: made!.id, name, phone }
    } else if (outsider.name !== name || outsider.phone !== phone) {
      const { revision } = await api.event(code, event().id)
      await api.updatePerson(code, event().id, outsider.id, { revision, name, phone })
      outsider = { ...outsider, name, phone }
    }
    return outsider
  }

  /** Brought by an attempt that was given up halfway, or for another division. */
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

  async function bringTeam(people: Pick<EventPerson, 'id'>[]) {
    const ids = people.map(({ id }) => id)
    const of = ids.join()
    const name = form.team_name
    if (team?.of !== of) team = { id: (await createTeam(name, ids)).id, name, of }
    else if (team.name !== name) {
      const latest = (await api.event(code, event().id)).teams.find(({ id }) => id === team!.id)
      await api.updateTeam(code, event().id, {
        id: team.id,
        revision: latest!.revision,
        name,
        people: ids,
        representative: latest!.representative || null,
      })
      team.name = name
    }
    return team.id
  }

  async function createTeam(name: string, people: number[]) {
    const answer = await api.addTeam(code, event().id, { name, people })
    refresh(answer.event)
    return answer.team
  }

  /** A new team of people who take part already; it is chosen then. */
  async function addTeam() {
    if (!form.team_name.trim()) throw new ClientError('팀명을 입력해 주세요.')
    const { id } = await createTeam(form.team_name, form.team_people)
    form.existing = id
    form.team_people = []
  }
}
