/*
 * Turns the difference between a loaded entry and its edited copy into readable lines, each with
 * the local and the latest value. The base only decides which fields were edited; its values are
 * not shown. Scores come first in the order of the subjects, followed by the opinion, the note and
 * the evaluator.
 */
import { diffGradeEntry } from './entryChanges'
import { formatGradeScore, formatGradeValue } from './grades'
import {
  GRADE_OFFICIAL_FIELD_LABELS,
  type GradeEntry,
  type GradeOfficialField,
  type GradeScore,
  type GradeSettings,
  type GradeSubject,
} from './records'

/**
 * Fields without a label here get no line of their own. An edit of `status` and `reason` therefore
 * gives one line for the subject, such as "영어: 내 입력 결시 / 최신 미입력", and one for "영어 사유".
 */
const DETAIL_LABELS: Partial<Record<keyof GradeScore, string>> = {
  ...GRADE_OFFICIAL_FIELD_LABELS,
  reason: '사유',
}

/**
 * Lists the local edits of an entry, each beside the server's latest value. `latest` is undefined if the member is no longer in
 * the list.
 */
export function conflictLines(
  {
    subjects,
    staff = [],
    distinctName = ({ member_name }) => member_name,
  }: {
    subjects: GradeSubject[]
    staff?: GradeSettings['staff']
    distinctName?: (entry: GradeEntry) => string
  },
  base: GradeEntry,
  mine: GradeEntry,
  latest?: GradeEntry,
): string[] {
  const name = distinctName(mine)
  if (!latest) return [`${name}: 현재 목록에서 찾을 수 없습니다. 입력 내용을 별도로 확인해 주세요.`]
  const line = (what: string, here: string, there: string) =>
    `${name} · ${what}: 내 입력 ${here} / 최신 ${there}`
  const changes = diffGradeEntry(base, mine)
  const scores = subjects.flatMap((subject) => {
    // Holds only the edited fields of this subject. A line appears for them even if the latest
    // value happens to equal the local one.
    const changed = changes.answers?.[subject.id]
    if (!changed) return []
    const [here, there] = [mine.answers[subject.id], latest.answers[subject.id]]
    const details = (Object.keys(changed) as GradeOfficialField[])
      .filter((field) => DETAIL_LABELS[field])
      .map((field) =>
        line(
          `${subject.name} ${DETAIL_LABELS[field]}`,
          formatGradeValue(here?.[field]),
          formatGradeValue(there?.[field]),
        ),
      )
    return [line(subject.name, formatGradeScore(subject, here), formatGradeScore(subject, there)), ...details]
  })
  // An evaluator who is not in `staff`, or none at all, is shown as "—".
  const evaluator = ({ evaluator_id }: GradeEntry) =>
    formatGradeValue(staff.find(({ id }) => id === evaluator_id)?.name)
  // The `in` checks look for the key and not its value, because a comment cleared to "" or an
  // evaluator reset to null is an edit as well.
  return [
    ...scores,
    ...('comment' in changes
      ? [line('개인 의견', formatGradeValue(mine.comment), formatGradeValue(latest.comment))]
      : []),
    ...('internal_note' in changes
      ? [line('내부 메모', formatGradeValue(mine.internal_note), formatGradeValue(latest.internal_note))]
      : []),
    ...('evaluator_id' in changes ? [line('담당자', evaluator(mine), evaluator(latest))] : []),
  ]
}
