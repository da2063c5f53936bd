import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { toolFrame, toolStart, trailOf } from './frame'

const list = trailOf('tournament-bracket')

export const tournamentBracketRoutes: RouteRecordRaw[] = [
  toolFrame('tournament-bracket', [
    toolStart('tournament-bracket', 'extensions/tournament-brackets/BracketsApp'),
    {
      path: ':bracketId',
      name: 'TournamentBracketDetail',
      component: page('extensions/tournament-brackets/BracketsApp'),
      meta: titled('대진표 진행', ...list),
    },
  ]),
]
