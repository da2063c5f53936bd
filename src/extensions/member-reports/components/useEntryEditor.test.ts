/*
 * Checks which sections the editor's preview contains and in which order, using a small entry with
 * three sources, of which grades can't be read.
 */
import { expect, it } from 'vitest'
import type { MemberReportEntry, MemberReportSource, ReportKind } from '../records'
import { previewOf } from './useEntryEditor'

const section = (title: string, available = true): MemberReportSource => ({
  title,
  available,
  basis: '',
  summary: [],
  records: [],
})
/**
 * Has just the fields that `previewOf` reads, hence the cast.
 */
const entry = {
  result: { title: '3월 리포트', summary: '저장된 총평' },
  sources: {
    collected_at: '',
    sections: { attendance: section('출결'), grades: section('성적', false), evaluations: section('평가') },
  },
} as unknown as MemberReportEntry

it.each<[ReportKind[], string[]]>([
  [
    ['evaluations', 'attendance'],
    ['출결', '평가'],
  ],
  [['grades', 'evaluations'], ['평가']],
  [[], []],
])(
  'previews %j in the order of the sources, without records that the user may not read',
  (included, titles) => {
    const preview = previewOf(entry, { summary: '새 총평', included })
    // Choosing evaluations before attendance still gives attendance first, because the sources are
    // filtered in their own order.
    expect(Object.values(preview.sections).map(({ title }) => title)).toEqual(titles)
    expect(preview).toMatchObject({ title: '3월 리포트', summary: '새 총평' })
  },
)
