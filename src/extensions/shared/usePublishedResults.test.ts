import { defineComponent, h } from 'vue'
import { expect, it } from 'vitest'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import PublishedResults from './PublishedResults.vue'
import { usePublishedResults } from './usePublishedResults'

const server = useLocalServer()

it('keeps the page in the address while one result is read, until another child is chosen', async () => {
  await server.signIn('member')
  const asked: unknown[] = []
  const all = Array.from({ length: 45 }, (_, at) => ({ id: at + 1, title: `결과 ${at + 1}` }))
  const Results = defineComponent(
    (props: { entryId?: string }) => {
      const results = usePublishedResults<{ id: number; title: string }, { title: string }>(
        () => props.entryId,
        {
          async list({ page, member }) {
            asked.push([page, member])
            const from = (Number(page) - 1) * 20
            return { results: all.slice(from, from + 20), count: all.length }
          },
          read: async (id) => ({ title: `결과 ${id}의 내용` }),
        },
        {
          columns: () => [{ accessorKey: 'title', header: '이름', cellType: 'title' }],
          defaultSortLabel: '최근순',
        },
      )
      return () =>
        h(
          PublishedResults as never,
          { results, intro: '', label: '결과', unit: '건' },
          { copy: ({ copy }: { copy: { title: string } }) => copy.title },
        )
    },
    { props: { entryId: String } },
  )
  const { router } = await mountApp(Results, {}, '/center/A1/evaluation-results?member=12&page=2')
  const address = () => router.currentRoute.value.fullPath.replace('/center/A1/evaluation-results', '')
  await says('결과 21')
  await press('다음 페이지')
  await says('결과 41')
  expect(address()).toBe('?member=12&page=3')
  await press('결과 41')
  await says('결과 41의 내용')
  expect(address()).toBe('/41?member=12&page=3')
  router.back()
  await says('결과 45')
  await settled()
  expect(address()).toBe('?member=12&page=3')
  await router.push('/center/A1/evaluation-results?member=15&page=3')
  await settled()
  expect(address()).toBe('?member=15')
  expect(asked).toEqual([
    [2, '12'],
    [3, '12'],
    [3, '12'],
    [1, '15'],
  ])
})
