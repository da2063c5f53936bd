/**
 * All help articles in display and search order: ID, category, roles and the screens that they explain. The server and URLs
 * use these IDs. The texts load only when help opens, because the page header on every first screen needs this list alone.
 */
const DIRECTORY = [
  ['core-operations-statistics', 'operations', 'admin staff', 'OperationsStatistics'],
  ['core-work-ai', 'operations', 'admin', ''],
  ['core-start', 'start', 'admin', 'Dashboard'],
  ['core-center-start', 'start', 'admin staff member', 'SelectCenter CenterCreate'],
  ['core-list-controls', 'operations', 'admin staff member', ''],
  ['core-members', 'members', 'admin staff', 'MemberList'],
  ['core-member-form', 'members', 'admin staff', 'MemberCreate MemberEdit'],
  ['core-member-detail', 'members', 'admin staff', 'MemberDetail'],
  [
    'core-member-portal',
    'members',
    'member staff',
    'MemberDashboard MemberMineAttendance MemberMineLessons SwitchCenterView',
  ],
  ['core-lessons', 'lessons', 'admin staff', 'LessonList'],
  ['core-lesson-form', 'lessons', 'admin staff', 'LessonCreate LessonEdit'],
  ['core-lesson-members', 'lessons', 'admin staff', 'LessonMemberList LessonMemberSchedule'],
  ['core-lesson-reservations', 'lessons', 'admin staff member', 'LessonReservations'],
  [
    'core-attendance',
    'lessons',
    'admin staff',
    'LessonAttendanceList LessonAdminAttendance LessonLeaveProcess',
  ],
  ['core-lesson-makeup', 'lessons', 'admin staff', ''],
  ['core-self-attendance', 'lessons', 'admin staff member', 'LessonUserAttendance AttendanceLock'],
  ['core-staff', 'operations', 'admin staff', 'StaffList StaffCreate StaffEdit StaffDetail'],
  ['core-staff-permissions', 'operations', 'admin staff', 'StaffDetail'],
  ['core-payments', 'operations', 'admin staff', 'PaymentList PaymentCreate PaymentEdit PaymentDetailEdit'],
  ['core-bills', 'operations', 'admin staff', 'PayssamInvoiceList PayssamInvoiceCreate PayssamInvoiceDetail'],
  ['core-delinquent', 'operations', 'admin staff', 'DelinquentList'],
  ['core-notifications', 'operations', 'admin staff', 'NotificationSend'],
  ['core-reservations', 'operations', 'admin staff', 'NotificationReservationList'],
  ['core-inbox', 'account', 'admin staff member', 'NotificationInbox PersonalNotificationInbox'],
  ['core-consultations', 'operations', 'admin staff', 'ConsultationList ConsultationCreate ConsultationEdit'],
  [
    'core-transport',
    'operations',
    'admin staff',
    'TransportList VehiclePlanDetail VehicleSessionManage DriverBoarding DriverDashboard TransportToday',
  ],
  ['core-schedule', 'operations', 'admin staff member', 'ScheduleCalendar ScheduleCreate ScheduleEdit'],
  ['core-settings', 'account', 'admin', 'CenterSetting'],
  ['core-alimtalk', 'operations', 'admin staff', 'CenterSetting NotificationReservationList'],
  ['core-popbill-signup', 'account', 'admin', 'CenterSetting'],
  ['core-prospects', 'members', 'admin staff', 'ProspectList'],
  ['core-lesson-applications', 'lessons', 'admin staff member', 'LessonApplications'],
  ['core-staff-dashboard', 'operations', 'staff', 'StaffDashboard'],
  ['core-account', 'account', 'admin staff member', 'Login Signup ForgotPassword ResetPassword ResetConfirm'],
  ['extension-start', 'extensions', 'admin staff', 'ExtensionsList'],
  ['lesson-extensions', 'extensions', 'admin staff', 'LessonList ExtensionsList'],
  [
    'extension-assignments',
    'extensions',
    'admin staff',
    'Assignments AssignmentCreate AssignmentEdit AssignmentRecord',
  ],
  [
    'extension-lesson-notes',
    'extensions',
    'admin staff',
    'LessonNotes LessonNoteCreate LessonNoteEdit LessonNoteDetail',
  ],
  [
    'extension-portfolios',
    'extensions',
    'admin staff',
    'Portfolios PortfolioCreate PortfolioEdit PortfolioDetail',
  ],
  ['extension-homepage', 'extensions', 'admin', 'HomepageEditor'],
  ['extension-space-booking', 'extensions', 'admin staff', 'SpaceBooking'],
  ['extension-seat-lockers', 'extensions', 'admin staff', 'SeatLockers'],
  ['extension-inventory', 'extensions', 'admin staff', 'Inventory'],
  ['extension-document-forms', 'extensions', 'admin staff', 'DocumentForms PublicDocumentForm'],
  [
    'extension-document-certificates',
    'extensions',
    'admin staff',
    'DocumentCertificates DocumentCertificateIssue',
  ],
  [
    'extension-employment-contracts',
    'extensions',
    'admin staff',
    'EmploymentContracts EmploymentContractCreate MyEmploymentContracts SignEmploymentContract',
  ],
  ['extension-certificates', 'extensions', 'admin staff', 'Certificates CertificateIssue'],
  ['extension-rank-exams', 'extensions', 'admin staff', 'RankExams RankExamDetail'],
  ['extension-tournament', 'extensions', 'admin staff', 'TournamentBrackets TournamentBracketDetail'],
  ['extension-evaluations', 'extensions', 'admin staff', 'EvaluationSheets EvaluationForm EvaluationDetail'],
  ['extension-events', 'extensions', 'admin staff', 'EventParticipation EventCreate EventEdit EventDetail'],
  ['extension-grades', 'extensions', 'admin staff', 'GradeManagement GradeCreate GradeEdit GradeDetail'],
  [
    'extension-exams',
    'extensions',
    'admin staff',
    'ExamBuilder ExamBuilderCreate ExamBuilderEdit ExamBuilderDetail',
  ],
  ['extension-reports', 'extensions', 'admin staff', 'MemberReports MemberReportCreate MemberReportDetail'],
  [
    'member-extension-results',
    'extensions',
    'member',
    'MemberMineLessons ExamAttempts ExamAttempt PortfolioResults PortfolioResultDetail EvaluationResults GradeResults RankExamResults EventResults MemberReportResults',
  ],
  ['utility-start', 'utilities', 'admin staff', 'UtilitiesList CenterUtilitiesList'],
  ['utility-random-draw', 'utilities', 'admin staff', 'RandomDraw CenterRandomDraw'],
  ['utility-group-maker', 'utilities', 'admin staff', 'GroupMaker CenterGroupMaker'],
  ['utility-timer', 'utilities', 'admin staff', 'UtilityTimer CenterUtilityTimer'],
  ['utility-match-scoreboard', 'utilities', 'admin staff', 'MatchScoreboard CenterMatchScoreboard'],
  ['utility-photo-editor', 'utilities', 'admin staff', 'PhotoEditor CenterPhotoEditor'],
  ['utility-pdf-organizer', 'utilities', 'admin staff', 'PdfOrganizer CenterPdfOrganizer'],
  ['utility-link-qr', 'utilities', 'admin staff', 'LinkQr CenterLinkQr'],
] as const
/**
 * Turns the table into a union with one readonly tuple type for each row. This works because of
 * "as const" on DIRECTORY: without it the IDs and categories would widen to string, and the types
 * derived below would no longer catch a misspelt ID or category.
 */
type Row = (typeof DIRECTORY)[number]

/**
 * Union of the literal IDs in the first column, so a new row extends it with no second list to
 * maintain. articles.ts indexes its merged texts with an ID of this type, which ties each row here
 * to a text there. Renaming an ID means renaming its text key and the relatedIds that point to it
 * as well.
 */
export type HelpId = Row[0]
/**
 * Union of the second column, so a category exists only while at least one row uses it. The "all"
 * choice in HELP_CATEGORIES is not part of it, because no row has that category; that list adds it
 * to the type separately.
 */
export type HelpCategory = Row[1]
/**
 * Picks the IDs of one category. Extract tests the row types one by one and keeps those whose
 * second element fits Category, then [0] takes their IDs: "start" gives "core-start" |
 * "core-center-start". The pattern must be readonly, since the rows are readonly tuples and would
 * not fit a mutable one, leaving never. The unknown rest element accepts the roles and screens
 * columns whatever they hold. A union of categories gives the IDs of all of them together.
 */
export type HelpIdIn<Category extends HelpCategory> = Extract<
  Row,
  readonly [string, Category, ...unknown[]]
>[0]
/** Instructors and drivers see the articles for "staff". */
type HelpRole = 'admin' | 'staff' | 'member'
/**
 * Row in object form, with the space-separated columns split into arrays. articles.ts spreads it
 * into the full article, after the empty defaults and before the texts, so a text with a field of
 * the same name would replace the value from here. That spread is shallow: an article shares its
 * roles and routeNames arrays with the entry, and changing one in place changes both.
 */
export interface HelpEntry {
  id: HelpId
  category: HelpCategory
  roles: HelpRole[]
  /**
   * Empty for an article that no screen opens directly, such as "core-work-ai". A screen may be
   * listed in several entries.
   */
  routeNames: string[]
}

/**
 * Keeps the order of DIRECTORY, which helpArticles and the route lookup both depend on. Splitting
 * an empty string gives [''], not [], so filter(Boolean) is what leaves "core-work-ai" with no
 * screens; without it, a lookup with an empty or missing route name would match that article.
 * Roles have no such filter, so that column must not be empty. The cast on roles also means the
 * compiler does not check the spelling of a role in the table.
 */
export const helpDirectory: HelpEntry[] = DIRECTORY.map(([id, category, roles, routeNames]) => ({
  id,
  category,
  roles: roles.split(' ') as HelpRole[],
  routeNames: routeNames.split(' ').filter(Boolean),
}))

/**
 * Narrows an unknown value, such as an ID from a URL, to HelpId without loading the article texts.
 * The comparison is strict and case-sensitive: "core-start" passes, while "Core-Start", undefined
 * or a number gives false.
 */
export const isHelpId = (id: unknown): id is HelpId => helpDirectory.some((entry) => entry.id === id)
/** Returns the first article that explains a screen. */
export const findHelpArticleByRoute = (routeName: unknown) =>
  helpDirectory.find(({ routeNames }) => routeNames.includes(String(routeName ?? '')))
