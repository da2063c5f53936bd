import type { CardNumber } from '@/api/cardNumber'
import type { useAsk } from '@/core/overlay/ask'
import { isSavedAs } from '@/utils/isSavedAs'
import { joined } from '@/utils/joined'

interface KnownPerson {
  id: string | number
  name: string
  birth?: string | null
  status?: string
}

/**
 * Asks before a returning person is registered a second time: former members and employees aren't in the usual list, and often
 * have a new phone number. `told` contains the ids of people whom the user has ruled out. Returns whether the person is new.
 */
export async function askForNamesakes<Person extends KnownPerson>(
  ask: ReturnType<typeof useAsk>,
  { name, tel, birth }: { name: string; tel: string; birth: string | null },
  people: readonly Person[],
  told: Set<KnownPerson['id']>,
  words: { title: string; numberOf: (person: Person) => CardNumber | undefined; advice: string },
) {
  const known = people.filter(
    (one) =>
      !told.has(one.id) &&
      isSavedAs(one, { name }) &&
      ((tel && isSavedAs(one, { tel })) || (birth && one.birth === birth)),
  )
  if (!known.length) return true
  const lines = known.map((one) => joined(one.name, String(words.numberOf(one) ?? ''), one.status))
  const isNew = await ask({
    title: words.title,
    message: `이름과 전화번호 또는 생년월일이 같은 사람이 있습니다.\n${lines.join('\n')}\n\n${words.advice}`,
    confirmText: '새로 등록',
    type: 'warning',
  })
  if (isNew) for (const { id } of known) told.add(id)
  return isNew
}
