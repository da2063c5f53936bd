import { defineStore } from 'pinia'
import { ref } from 'vue'
import { loadMemberTitle, normalizeMemberTitle, saveMemberTitle } from '@/utils/memberTerminology'

/** How the centre on screen presents itself. */
export const useCenterSettingStore = defineStore('centerSetting', () => {
  const centerCode = ref('')
  /** Empty until the centre's own title is known. */
  const memberTitle = ref('')
  return { centerCode, memberTitle, activateCenter, setMemberTitle }

  function activateCenter(code: string | null | undefined) {
    centerCode.value = String(code ?? '')
    memberTitle.value = loadMemberTitle(centerCode.value)
  }

  function setMemberTitle(title: unknown) {
    memberTitle.value = normalizeMemberTitle(title)
    saveMemberTitle(centerCode.value, memberTitle.value)
  }
})
