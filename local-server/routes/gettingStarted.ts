/*
 * Works out onboarding progress from the lesson and member rows on each request, so no step is
 * stored; only the choice to show or hide the guide is kept.
 */
import type { GettingStartedState } from '../../src/api/gettingStarted'
import type { Call, Subsystem } from '../core/server'
import { startGuides } from '../tables/gettingStarted'
import { lessons } from '../tables/lessons'
import { members } from '../tables/members'

function state(call: Call): GettingStartedState {
  const lesson = call.rows(lessons).rows.find((row) => row.state !== 'draft')
  const people = call.rows(members).rows
  const attended = people.flatMap(({ lesson_schedules }) => lesson_schedules)[0]
  const steps = { lesson: !!lesson, member: people.length > 0, enrollment: !!attended }
  const completed = Object.values(steps).every(Boolean)
  // The stored choice wins, even when it is false. While it is unset, the guide shows until all
  // three steps are complete.
  return {
    visible: call.rows(startGuides).get(1).shown ?? !completed,
    completed,
    steps,
    lesson: lesson ? { id: lesson.id } : null,
    attendance_lesson: attended ? { id: attended.lesson_id } : null,
  }
}

export default ((on) => {
  on('GET /center/getting-started/', state)
  on('POST /center/getting-started/', (call) => {
    // Each action other than 'show' stores false.
    call.rows(startGuides).get(1).shown = call.body.action === 'show'
    return state(call)
  })
}) satisfies Subsystem
