import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { effectScope, ref } from 'vue'
import { applyCurrentMemberTitle, saveMemberTitle } from '@/utils/memberTerminology'
import { useCenterSettingStore } from './centerAppearance'
import { resolveMemberTitle, useMemberTitle, useMemberTitleText } from './memberTitle'
import { useUserStore } from '../session/userStore'

it('uses the word for members that each centre has chosen, and never another one', () => {
  saveMemberTitle('B2', '수강생')
  expect([resolveMemberTitle('B2'), resolveMemberTitle()]).toEqual(['수강생', '회원'])
  setActivePinia(createPinia())
  const settings = useCenterSettingStore()
  settings.activateCenter('A1')
  settings.setMemberTitle('관원')
  expect(['A1', 'B2', 'C3', undefined].map(resolveMemberTitle)).toEqual(['관원', '수강생', '회원', '관원'])

  settings.activateCenter('')
  useUserStore().activeCenter = 'B2'
  expect(applyCurrentMemberTitle('회원을 선택해 주세요.')).toBe('수강생을 선택해 주세요.')
})

it('uses the word of the centre that a screen names', () => {
  setActivePinia(createPinia())
  saveMemberTitle('A1', '원생')
  saveMemberTitle('B2', '멤버')
  const center = ref('A1')
  const scope = effectScope()
  const title = scope.run(() => useMemberTitle(' 목록', center))!
  const text = useMemberTitleText(center)
  const seen = [title.value, text('예비 회원을 관리합니다.')]
  center.value = 'B2'
  expect([...seen, title.value, text('예비 회원을 관리합니다.')]).toEqual([
    '원생 목록',
    '예비 원생을 관리합니다.',
    '멤버 목록',
    '예비 멤버를 관리합니다.',
  ])
  scope.stop()
})
