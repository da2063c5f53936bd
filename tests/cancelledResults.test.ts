import { beforeAll, expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { batches } from '../local-server/tables/memberReports'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from './localServer'
import { mountApp } from './mountApp'
import { fill, press, says } from './page'
import EvaluationDetail from '@/extensions/evaluation-sheets/EvaluationDetail.vue'
import ExamDetail from '@/extensions/exam-builder/components/ExamDetail.vue'
import GradeDetail from '@/extensions/grade-management/GradeDetail.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

/** Opens a record of an extension. Reports exist for its date. */
async function open(page: Component, path: string) {
  await server.signIn()
  for (const batch of server.world.rows(batches, 'A1').rows)
    Object.assign(batch, { start: '2025-01-01', end: server.world.today })
  await mountApp(page, {}, `/center/A1/extensions/${path}`)
  await settled()
}

it.each([
  ['evaluation-sheets', EvaluationDetail, 3, ['관리', '평가 취소'], '평가 취소 사유', '평가 취소'],
  ['exam-builder', ExamDetail, 3, ['시험 정보', '시험 취소'], '사유', '시험 취소'],
  ['grade-management', GradeDetail, 5, ['시험 더보기', '시험 취소'], '처리 사유', '시험 취소'],
] as const)(
  'names the reports that keep the results of a cancelled record of %s',
  async (tool, page, id, way, reason, confirm) => {
    const WARNING = '결과 공개를 취소했지만, 아래에서는 아직 공개되어 있을 수 있습니다.'
    await open(page, `${tool}/${id}`)
    for (const name of way) await press(name)
    await fill(reason, '잘못 입력함')
    await press(confirm)
    await says(WARNING)
    if (tool !== 'grade-management') return
    // Only here can the record be reopened, which shows its results again.
    for (const name of ['시험 더보기', '다시 열기']) await press(name)
    await fill(reason, '다시 입력함')
    await press('다시 열기')
    await vi.waitFor(() => expect(document.body.textContent).not.toContain(WARNING))
  },
)

it('names these reports even if the cancelled evaluation can only be loaded at the second attempt', async () => {
  await open(EvaluationDetail, 'evaluation-sheets/3')
  for (const name of ['관리', '평가 취소']) await press(name)
  await fill('평가 취소 사유', '잘못 입력함')
  server.world.faults.push({ route: 'GET /evaluation-sheets/evaluations/{id}/', status: 500 })
  await press('평가 취소')
  await says('평가를 취소했습니다.')
  await press('다시 시도')
  await says('아래에서는 아직 공개되어 있을 수 있습니다.')
})
