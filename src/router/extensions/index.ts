import type { RouteRecordRaw } from 'vue-router'
import { assignmentRoutes } from './assignments'
import { attestationRoutes } from './attestations'
import { certificateRoutes } from './certificates'
import { contractRoutes } from './contracts'
import { documentRoutes } from './documents'
import { evaluationSheetRoutes } from './evaluation-sheets'
import { eventParticipationRoutes } from './event-participation'
import { examBuilderRoutes } from './exam-builder'
import { gradeManagementRoutes } from './grade-management'
import { homepageRoutes } from './homepage'
import { inventoryRoutes } from './inventory'
import { lessonNoteRoutes } from './lesson-notes'
import { memberReportRoutes } from './member-reports'
import { portfolioRoutes } from './portfolios'
import { rankExamRoutes } from './rank-exams'
import { seatLockerRoutes } from './seat-lockers'
import { spaceBookingRoutes } from './space-booking'
import { tournamentBracketRoutes } from './tournament-brackets'

/** Screens of the extensions inside a centre, with the pages on which members read results. */
export const extensionRoutes: RouteRecordRaw[] = [
  ...certificateRoutes,
  ...rankExamRoutes,
  ...tournamentBracketRoutes,
  ...documentRoutes,
  ...attestationRoutes,
  ...contractRoutes,
  ...inventoryRoutes,
  ...seatLockerRoutes,
  ...spaceBookingRoutes,
  ...evaluationSheetRoutes,
  ...eventParticipationRoutes,
  ...gradeManagementRoutes,
  ...examBuilderRoutes,
  ...memberReportRoutes,
  ...homepageRoutes,
  ...portfolioRoutes,
  ...lessonNoteRoutes,
  ...assignmentRoutes,
]
