/*
 * Tests the portfolio pages by mounting them against a local server, operating them through their
 * visible labels, and then comparing the page's text and the server's rows. The first tests cover
 * the pure checks of sizes, files and links. The others follow whole tasks: saving despite a lost
 * response, uploading, copying from an assignment, publishing, downloading, and reading as a
 * family.
 */
import { expect, it, vi } from 'vitest'
import { plainAddress } from '@/utils/links'
import { assignments } from '../../../local-server/tables/assignments'
import { portfolioWorks } from '../../../local-server/tables/portfolios'
import { changeFile } from '../../../tests/changedFile'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, chooseFiles, fill, press, says } from '../../../tests/page'
import PortfolioDetail from './PortfolioDetail.vue'
import PortfolioForm from './PortfolioForm.vue'
import PortfolioList from './PortfolioList.vue'
import { formatAssetSize, photoProblem, previewKind, validatePortfolioFile } from './records'

const server = useLocalServer()
/**
 * Read anew on each call, so that a test sees rows added since its last look.
 */
const works = () => server.world.rows(portfolioWorks, 'A1').rows
const PATH = '/center/A1/extensions/portfolios'
/**
 * The content is just zero bytes; name, size and type are what the tests vary or rely on.
 */
const file = (name: string, size = 3) => new File([new Uint8Array(size)], name, { type: 'image/png' })
async function choose(...files: File[]) {
  chooseFiles(files)
  await settled()
}

// Sizes below a megabyte are rounded up to whole kilobytes, at least 1: 10 bytes give 1 KB, and
// one byte less than a megabyte gives 1024 KB.
it.each([
  [10, '1 KB'],
  [1024 * 1024 - 1, '1024 KB'],
  [1024 * 1024, '1.0 MB'],
])('formats %i bytes as %s', (bytes, text) => expect(formatAssetSize(bytes)).toBe(text))

it('checks which files and links are allowed', () => {
  const rules = { max_bytes: 100, extensions: ['.jpg'] }
  // The ending is compared in lower case, so .JPG matches .jpg.
  expect(validatePortfolioFile({ name: 'A.JPG', size: 5 }, rules)).toBe('')
  // Without a dot, the whole name is taken as the ending.
  expect(validatePortfolioFile({ name: 'jpg', size: 5 }, rules)).toBe('')
  expect(validatePortfolioFile({ name: 'a.exe', size: 5 }, rules)).toBe('지원하지 않는 파일 형식입니다.')
  // An empty file fails the size check, which comes before the check of the ending.
  expect(validatePortfolioFile({ name: 'a.jpg', size: 0 }, rules)).toContain('50MB 이하')
  expect(photoProblem({ name: 'a.PNG', size: 11 * 1024 * 1024 })).toBe('사진은 10MB 이하로 선택해 주세요.')
  expect(plainAddress('HTTPS://Video.example.com')).toBe('https://video.example.com/')
  // These have a user name and password, another protocol, no protocol, and no host. Each gives an
  // empty string, which the form treats as an invalid link.
  expect(
    ['https://a:b@example.com', 'ftp://example.com', 'example.com', 'https://'].map(plainAddress),
  ).toEqual(['', '', '', ''])
  // GIF can be previewed, though it isn't among the photo endings; QuickTime is in none of the
  // preview lists.
  expect([previewKind({ mime_type: 'image/gif' }), previewKind({ mime_type: 'video/quicktime' })]).toEqual([
    'image',
    undefined,
  ])
})

it('saves a work with its file and link once, even if the request gets no response and the title is corrected', async () => {
  await server.signIn()
  const { router } = await mountApp(PortfolioForm, {}, `${PATH}/new?member=12`)
  await settled()
  // Counted before the first attempt, so that a work stored by the request without a response is
  // included in the comparison.
  const before = works().length
  await fill('작품 제목', '봄 풍겨')
  // One allowed file and two refused ones are chosen together: the refusals must be listed by name
  // without holding back the good file.
  await choose(file('그림.png'), file('설치.exe'), file('그림 2.exe'))
  await says('설치.exe: 지원하지 않는 파일 형식입니다.')
  await says('그림 2.exe: 지원하지 않는 파일 형식입니다.')
  await press('링크 추가')
  await fill('링크 1 주소', 'https://video.example.com/1')
  // Makes the first creation go unanswered, which leaves the form unsure whether the work was
  // stored.
  server.world.faults.push({ route: 'POST /portfolios/works/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  // The correction comes between the two attempts, so the second one can't just repeat the first.
  await fill('작품 제목', '봄 풍경')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PortfolioDetail'))
  // Exactly one more row shows that the two attempts ended in a single work, and the title below
  // shows that the later edit reached it.
  expect(works()).toHaveLength(before + 1)
  expect(works().at(-1)).toMatchObject({ title: '봄 풍경', published: false })
  // Each name appears once: a file or link stored by the first attempt must not be added again by
  // the second.
  expect(
    works()
      .at(-1)!
      .assets.map(({ name }) => name),
  ).toEqual(['그림.png', 'https://video.example.com/1'])
})

// The last column lists the works expected beyond those that existed before. With another member
// there are two, since the unanswered request did store the first member's work.
it.each([
  ['a separate work for another member', '정도윤', [{ member: 12 }, { member: 15 }]],
  ['no second work if the same member is chosen again', '정하린', [{ member: 12 }]],
])('creates %s after a request without a response', async (_what, name, created) => {
  await server.signIn()
  const { router } = await mountApp(PortfolioForm, {}, `${PATH}/new?member=12`)
  await settled()
  const before = works().length
  await fill('작품 제목', '봄 풍경')
  // A work needs at least one file or link before it can be saved; a link does without an upload.
  await press('링크 추가')
  await fill('링크 1 주소', 'https://video.example.com/1')
  server.world.faults.push({ route: 'POST /portfolios/works/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  document.querySelector<HTMLInputElement>('[aria-label$="회원 선택"]')!.click()
  // Until the option is on the page, find returns undefined and the click throws, which makes
  // waitFor try again.
  await vi.waitFor(() =>
    [...document.querySelectorAll<HTMLElement>('[role=option]')]
      .find(({ textContent }) => textContent.trim().startsWith(name))!
      .click(),
  )
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PortfolioDetail'))
  expect(works().slice(before)).toMatchObject(created)
})

it('uploads a file that has changed on the disk after it is chosen again', async () => {
  await server.signIn()
  await mountApp(PortfolioForm, {}, `${PATH}/new?member=12`)
  await settled()
  await fill('작품 제목', '봄 풍경')
  const before = file('그림.png')
  await choose(before)
  // The form still holds this File object, but its content can no longer be sent as it was chosen.
  changeFile(before)
  await press('저장')
  await says('파일을 다시 선택해 주세요.')
  // Four bytes instead of three, as a changed file would have. The single asset expected below
  // shows that it replaces the first choice.
  await choose(file('그림.png', 4))
  await press('저장')
  await vi.waitFor(() =>
    expect(works().at(-1)).toMatchObject({ title: '봄 풍경', assets: [{ name: '그림.png' }] }),
  )
})

it('copies a file that the member has submitted for an assignment', async () => {
  await server.signIn()
  const { router } = await mountApp(PortfolioForm, {}, `${PATH}/new?member=12`)
  await settled()
  await fill('작품 제목', '첫 발표')
  await press('과제에서 가져오기')
  // The assignment is picked by its title, while the asset stored below carries the name of the
  // submitted file.
  await press(server.world.rows(assignments, 'A1').get(1).title)
  await says('2.3 MB · 과제에서 가져옴')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PortfolioDetail'))
  expect(works().at(-1)!.assets).toMatchObject([{ name: '태극 1장.mp4', from_assignment: true }])
})

it('publishes a work and hides it again', async () => {
  await server.signIn()
  const work = works().find(({ published }) => !published)!
  await mountApp(PortfolioDetail, {}, `${PATH}/${work.key}`)
  await press('회원·보호자 공개')
  await press('공개')
  await says('연결된 회원·보호자가 볼 수 있습니다.')
  expect(work.published).toBe(true)
  expect(buttons('작품 더보기')).toHaveLength(0)
  // Changes the row on the server behind the open page, which goes on working with its earlier
  // copy.
  server.world.rows(portfolioWorks, 'A1').change(work.id, { description: '새 설명' })
  await press('공개 해제')
  // The first press asks for the action and the second confirms it.
  await press('공개 해제')
  await says('다른 곳에서 작품이 변경되었습니다.')
  await press('취소')
  // After the refusal, the page must show the other change instead of its outdated copy.
  await says('새 설명')
})

it('reports that the device has no space for a file', async () => {
  await server.signIn()
  const work = works().find(({ assets }) => assets.some(({ name }) => name === '심사평.pdf'))!
  await mountApp(PortfolioDetail, {}, `${PATH}/${work.key}`)
  await settled()
  // Only the next call throws, so the failure comes after the file has been fetched, when it is to
  // be handed to the browser.
  vi.spyOn(URL, 'createObjectURL').mockImplementationOnce(() => {
    throw new Error('No space left')
  })
  await press('심사평.pdf 다운로드')
  await says('자료를 불러오지 못했습니다. 다시 시도해 주세요.')
})

it('shows families the published works of their own children, read-only', async () => {
  await server.signIn('member')
  const { router } = await mountApp(PortfolioList, {}, '/center/A1/portfolios')
  await settled()
  // 12 and 15 are the children of the signed-in family. The total must leave out their unpublished
  // works and those of other members.
  const own = works().filter(({ member, published }) => published && [12, 15].includes(member))
  await says(`총 ${own.length}개`)
  expect(buttons('작품 등록')).toHaveLength(0)
  // The named route supplies the family's address of the work, at which the detail page is then
  // mounted.
  await router.push({ name: 'PortfolioResultDetail', params: { code: 'A1', workId: own[0]!.key } })
  await mountApp(PortfolioDetail, {}, router.currentRoute.value.fullPath)
  await says(own[0]!.title)
  expect(buttons('공개 해제')).toHaveLength(0)
})
