import { h, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { settled } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, press, says } from '../../../tests/page'
import { createChance, createConnection, refusal } from '../../../tests/stories'
import RecordForm from './RecordForm.vue'
import { useRecordForm } from './useRecordForm'

const CONFLICT = Object.assign(new Error(), { isAxiosError: true, response: { status: 409, data: {} } })

/** Opens a form whose record a colleague has changed meanwhile. */
async function open(address: string) {
  const form = ref({ title: '내 행사', revision: 1 })
  const save = vi.fn(async () => {
    if (form.value.revision < 2) throw CONFLICT
    return { id: 7 }
  })
  const Page = {
    setup() {
      const record = useRecordForm({
        failure: '저장하지 못했습니다.',
        source: form,
        save,
        conflict: {
          isShownFirst: true,
          read: async () => ({ title: '동료의 행사', revision: 2 }),
          take(latest, keepsEdits) {
            form.value = { ...latest, title: keepsEdits ? form.value.title : latest.title }
            return keepsEdits ? ['행사명'] : []
          },
        },
        keeps: ['member'],
        page: ({ id }) => ({ name: 'GradeDetail', params: { code: 'A1', examId: id }, query: { add: '1' } }),
        back: { name: 'GradeManagement', params: { code: 'A1' } },
      })
      return () =>
        h(
          RecordForm,
          { record, saveLabel: '저장', conflictWords: { read: '최신 행사 확인' } },
          { default: () => form.value.title, latest: ({ latest }: any) => `최신 행사: ${latest.title}` },
        )
    },
  }
  const { router } = await mountApp(Page, {}, address)
  return { form, save, router }
}

it.each([
  ['내 변경 내용 유지하기', '내 행사'],
  ['최신 내용으로 바꾸기', '동료의 행사'],
])('shows a colleague’s version before the user chooses: %s', async (choice, title) => {
  const { form, save, router } = await open('/?member=3&tab=people')
  await press('저장')
  await settled()
  // The error and the choices are in one message, which has the keyboard focus.
  const alerts = [...document.querySelectorAll('[role=alert]')]
  expect(alerts.map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('저장하지 못했습니다.'),
  ])
  expect(document.activeElement).toBe(alerts[0])
  await press('최신 행사 확인')
  await says('최신 행사: 동료의 행사')
  expect(form.value.title).toBe('내 행사')
  await press(choice)
  expect(form.value).toEqual({ title, revision: 2 })
  expect(() => button(choice)).toThrow()
  await settled()
  expect(document.body.textContent!.includes('다른 사람도 바꾼 항목: 행사명.')).toBe(title === '내 행사')
  await press('저장')
  expect(save).toHaveBeenCalledTimes(2)
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toMatch(/7\?member=3&add=1$/))
})

/**
 * Saves a new record and moves on to its page over a bad connection, pressing the button again whenever
 * possible.
 */
async function saveAndGoOn(story: number) {
  const chance = createChance(story)
  const connection = createConnection(chance)
  const form = ref({ title: 'a' })
  const made: { id: number; title: string }[] = []
  const known = new Map<string, { id: number; title: string }>()
  let record!: ReturnType<typeof useRecordForm<{ id: number; title: string }>>
  const Page = {
    setup() {
      record = useRecordForm<{ id: number; title: string }>({
        failure: '저장하지 못했습니다.',
        source: form,
        save() {
          const { title } = form.value
          return connection.request(() => {
            if (!known.has(title) && chance.once(6)) throw refusal(400)
            if (!known.has(title)) made.push({ id: made.length + 1, title })
            known.set(title, made.at(-1)!)
            return known.get(title)!
          })
        },
        page: ({ id }) => ({ name: 'GradeDetail', params: { code: 'A1', examId: id } }),
        back: { name: 'GradeManagement', params: { code: 'A1' } },
      })
      return () => h(RecordForm, { record, saveLabel: '저장' }, { default: () => form.value.title })
    },
  }
  const { router, wrapper } = await mountApp(Page, {}, '/center/A1')
  router.beforeResolve(() => {
    if (!connection.isGood && chance.once(2)) throw new Error('Importing a module script failed.')
  })
  for (let step = 0; step < 8 && router.currentRoute.value.name !== 'GradeDetail'; step++) {
    connection.isGood = step > 5
    const presses = [record.submit(), chance.once(2) && record.submit()]
    await Promise.all(presses)
    await settled()
    expect([record.busy, made.length < 2], `story ${story}`).toEqual([false, true])
  }
  expect(router.currentRoute.value.params.examId, `story ${story}: the way on`).toBe('1')
  wrapper.unmount()
}
it('saves exactly once and always reaches the next page, whatever the connection does', async () => {
  for (let story = 0; story < 25; story++) await saveAndGoOn(story)
})
