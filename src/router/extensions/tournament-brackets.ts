import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '대진표', link: '/center/:code/extensions/tournament-brackets' }

export const tournamentBracketRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'tournament-brackets', toolId: 'tournament-bracket', featureName: '대진표' }, [
    {
      path: '',
      name: 'TournamentBrackets',
      component: page('extensions/tournament-brackets/BracketsApp'),
      meta: titled('대진표', extensions),
    },
    {
      path: ':bracketId',
      name: 'TournamentBracketDetail',
      component: page('extensions/tournament-brackets/BracketsApp'),
      meta: titled('대진표 진행', extensions, list),
    },
  ]),
]
