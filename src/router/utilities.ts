/*
 * Builds two route trees from one table of utilities: a public one at `/utilities` without a
 * layout, and one inside a centre that requires a dashboard role. Both show the same components,
 * so a new row appears in both. The router merges a parent's meta data into its children, which is
 * how `public` and `requireRoles` reach each page.
 */
import type { RouteRecordRaw } from 'vue-router'
import { DASHBOARD_ROLES } from '@/core/session/roles'
import type { BreadcrumbItem } from './meta'
import { frame, page } from './page'
import { pageMeta } from './record'

const list: BreadcrumbItem = { label: '편의도구', link: '/utilities/' }
const centerList: BreadcrumbItem = { label: '편의도구', link: '/center/:code/utilities' }

/**
 * The empty path is the list itself, so it gets no parent link. The catch-all takes only what no
 * other row matches; the router ranks paths by how specific they are, not by their order here.
 * Names get the prefix `Center` in the second tree, and `CenterMatchScoreboard` is the target of a
 * redirect in `tools.ts`.
 */
const utilities = [
  { path: '', name: 'UtilitiesList', file: 'UtilitiesList', title: '편의도구' },
  { path: 'random-draw', name: 'RandomDraw', file: 'random-draw/RandomDrawApp', title: '추첨' },
  { path: 'group-maker', name: 'GroupMaker', file: 'group-maker/GroupMakerApp', title: '조 편성' },
  { path: 'timer', name: 'UtilityTimer', file: 'timer/TimerApp', title: '타이머' },
  {
    path: 'match-scoreboard',
    name: 'MatchScoreboard',
    file: 'match-scoreboard/ScoreboardApp',
    title: '경기 점수판',
  },
  { path: 'photo-editor', name: 'PhotoEditor', file: 'photo-editor/PhotoEditorApp', title: '사진 편집' },
  { path: 'link-qr', name: 'LinkQr', file: 'link-qr/LinkQrApp', title: '링크 QR 만들기' },
  { path: 'pdf-organizer', name: 'PdfOrganizer', file: 'pdf-organizer/PdfOrganizerApp', title: 'PDF 정리' },
  {
    path: ':pathMatch(.*)*',
    name: 'UtilityNotFound',
    file: 'UtilityNotFound',
    title: '편의도구를 찾을 수 없습니다',
  },
]

/** Utilities for everybody, without signing in. */
export const utilityRoutes: RouteRecordRaw = {
  path: '/utilities',
  component: frame('utilities/UtilitiesApp'),
  meta: { title: '편의도구', public: true, layout: 'none' },
  children: utilities.map(({ path, name, file, title }) => ({
    path,
    name,
    component: page(`utilities/${file}`),
    meta: path ? pageMeta(title, list) : { title },
  })),
}

/** Copies of the utilities' pages inside the layout of a centre. */
export const centerUtilityRoutes: RouteRecordRaw = {
  path: 'utilities',
  component: frame('utilities/UtilitiesApp'),
  meta: { title: '편의도구', embeddedUtility: true, requireRoles: DASHBOARD_ROLES },
  children: utilities.map(({ path, name, file, title }) => ({
    path,
    name: `Center${name}`,
    component: page(`utilities/${file}`),
    meta: path ? pageMeta(title, centerList) : pageMeta(title),
  })),
}
