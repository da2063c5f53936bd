/*
 * Writes a whole exam in the editor and compares the saved draft with the tables of the local
 * server. Questions come from three sources, written by hand, pasted as lines and taken from the
 * saved ones, and end up in one list of 30. On the way, one question gets a passage, a right
 * answer and a picture, and is itself saved for reuse. The last part reads the stored paper, so it
 * depends on the order in which the questions were added and moved.
 */
import { exams, savedQuestions } from '../local-server/tables/exams'
import { expect, test } from './server'
import { openAs } from './signIn'

test('a teacher writes an exam of all kinds of questions, with a picture, pasted words and saved questions', async ({
  page,
  server,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/exam-builder/new')
  // The number of exams before the test. Slicing the table from here later leaves just the new
  // ones, and the comparison with a list of one shows that the double click on save made no second
  // exam.
  const before = server.world.rows(exams, 'A1').rows.length
  await page.getByLabel('시험명').fill('겨울 종합 시험')
  await page.getByLabel('새 과목명').fill('한자')
  await page.getByRole('tab', { name: '문제 작성' }).click()

  await page.getByRole('button', { name: /공통 지문 관리/ }).click()
  await page.getByRole('button', { name: '공통 지문 추가' }).click()
  await page.getByLabel('지문 1 제목').fill('다음을 읽으세요.')
  await page.getByRole('textbox', { name: '공통 지문' }).fill('봄이 왔습니다.')

  const question = page.getByRole('region', { name: /번 문제$/ })
  const body = question.getByRole('textbox', { name: '문제', exact: true })
  for (const [at, type] of ['객관식', '복수선택', 'O/X', '단답형', '주관식'].entries()) {
    await page.getByRole('button', { name: '문제 추가' }).click()
    await expect(question.getByRole('heading')).toHaveText(`${at + 1}번 문제`)
    // The first question keeps the type that a new question starts with, so the type is changed
    // from the second one on.
    if (at) {
      await question.getByRole('combobox', { name: '문제 유형' }).click()
      await page.getByRole('option', { name: type }).click()
    }
    await body.click()
    await page.keyboard.type(`${type} 문제입니다.`)
  }
  // Moves the fifth question before the fourth. That is why the stored types end with essay,
  // short, although the short answer was written first.
  await question.getByRole('button', { name: '앞으로' }).click()
  await expect(question.getByRole('heading')).toHaveText('4번 문제')
  await page.getByRole('button', { name: '1번 문제 편집' }).click()
  await question.getByRole('textbox', { name: '2번 보기' }).fill('봄')
  await question.getByRole('checkbox', { name: '2번 보기 정답' }).click()
  await question.getByRole('combobox', { name: '공통 지문' }).click()
  await page.getByRole('option', { name: '다음을 읽으세요.' }).click()
  await question.getByRole('button', { name: '문제 이미지 추가' }).click()
  await question.locator('input[type=file]').setInputFiles({
    name: '표.png',
    mimeType: 'image/png',
    buffer: await page.screenshot({ clip: { x: 0, y: 0, width: 60, height: 40 } }),
  })
  await expect(question.getByRole('img', { name: '문제 이미지' })).toBeVisible()

  await page.getByRole('button', { name: '단답형 붙여넣기' }).click()
  // Each line holds a question and its answer, separated by a tab. The < checks that pasted text
  // is escaped: it is stored as &lt; inside the paragraph.
  const words = Array.from({ length: 20 }, (_, at) => `낱말 ${at} < 100\tword ${at}`)
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('문제와 정답').fill(words.join('\n'))
  await dialog.getByRole('button', { name: '확인한 문제 추가' }).dblclick()
  for (let more = 0; more < 5; more++) {
    await page.getByRole('button', { name: '저장한 문제 가져오기' }).click()
    await dialog
      .getByRole('row')
      .nth(more + 1)
      .getByRole('button', { name: '추가' })
      .dblclick()
    await expect(dialog).toHaveCount(0)
  }
  // 5 written, 20 pasted and 5 saved questions make 30. A double click that added something twice
  // would raise the number.
  await expect(page.getByText(/^30문항/)).toBeVisible()

  // The exact name is needed now that there are 30 questions: the button for question 11 or 21
  // also contains this text.
  await page.getByRole('button', { name: '1번 문제 편집', exact: true }).click()
  await question.getByRole('button', { name: '문제 저장' }).click()
  await dialog.getByLabel('단원 (선택)').fill('계절')
  await dialog.getByRole('button', { name: '저장', exact: true }).dblclick()
  await expect(dialog).toHaveCount(0)
  const kept = server.world.rows(savedQuestions, 'A1').rows
  expect(kept.at(-1)).toMatchObject({ unit: '계절', content: { passage: { title: '다음을 읽으세요.' } } })
  expect(kept).toHaveLength(25)

  await page.getByRole('button', { name: '초안 저장' }).last().dblclick()
  // The address of a new exam ends in "new", so waiting for digits makes sure that the exam is
  // stored before the table is read.
  await page.waitForURL(/exam-builder\/\d+(\?|$)/)
  const made = server.world.rows(exams, 'A1').rows.slice(before)
  expect(made).toMatchObject([{ title: '겨울 종합 시험', subject_name: '한자', state: 'draft' }])
  const { questions, passages } = made[0]!.paper
  expect(questions.slice(0, 5).map(({ type }) => type)).toEqual([
    'choice',
    'multiple',
    'ox',
    'essay',
    'short',
  ])
  expect(questions[0]).toMatchObject({
    body: '<p>객관식 문제입니다.</p>',
    passage_id: passages[0]!.id,
    solutions: [questions[0]!.choices[1]!.id],
    images: [{ alt: '' }],
  })
  // Index 5 is the first pasted line, right after the five written questions.
  expect(questions[5]).toMatchObject({ body: '<p>낱말 0 &lt; 100</p>', solutions: ['word 0'] })
  expect(new Set(questions.map(({ id }) => id)).size).toBe(30)
})
