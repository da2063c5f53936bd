import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('tournament-bracket')

export const tournamentBracketRoutes: RouteRecordRaw[] = [
  extensionRoute('tournament-bracket', [
    extensionHomeRoute('tournament-bracket', 'extensions/tournament-brackets/BracketsApp'),
    {
      path: ':bracketId',
      name: 'TournamentBracketDetail',
      component: page('extensions/tournament-brackets/BracketsApp'),
      meta: pageMeta('대진표 진행', ...list),
    },
  ]),
]
