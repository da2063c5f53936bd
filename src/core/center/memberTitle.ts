import { getActivePinia } from 'pinia'
import { computed, getCurrentInstance, toValue, type MaybeRefOrGetter } from 'vue'
import { useRoute } from 'vue-router'
import {
  applyMemberTitle,
  DEFAULT_MEMBER_TITLE,
  loadMemberTitle,
  setMemberTitleProvider,
} from '@/utils/memberTerminology'
import { resolveActiveCenter } from './activeCenter'
import { useCenterSettingStore } from './centerAppearance'
import { useUserStore } from '../session/userStore'

setMemberTitleProvider(() => resolveMemberTitle())

/** Returns the centre's word for its members; without a code, the active centre's. */
export function resolveMemberTitle(center?: string): string {
  if (!getActivePinia()) return loadMemberTitle(center) || DEFAULT_MEMBER_TITLE
  const { centerCode, memberTitle } = useCenterSettingStore()
  const code = center || centerCode || resolveActiveCenter({ activeCenter: useUserStore().activeCenter })
  return (code && code === centerCode && memberTitle) || loadMemberTitle(code) || DEFAULT_MEMBER_TITLE
}

type Center = MaybeRefOrGetter<string | undefined>

/** Returns the current member title of a centre, by default the one on screen, followed by `suffix`. */
export function useMemberTitle(suffix = '', center?: Center) {
  const code = centerOnScreen(center)
  return computed(() => resolveMemberTitle(code()) + suffix)
}

/** Returns the function that puts the centre's own word into a text about members. */
export function useMemberTitleText(center?: Center) {
  const code = centerOnScreen(center)
  return (text: string) => applyMemberTitle(text, resolveMemberTitle(code()))
}

function centerOnScreen(center?: Center) {
  const route = getCurrentInstance() ? useRoute() : undefined
  return () => toValue(center) || (route?.params.code as string | undefined)
}
