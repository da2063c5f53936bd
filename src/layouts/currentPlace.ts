import { computed, onMounted, ref, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import { useRoute } from 'vue-router'
import { storedCenterName } from '@/core/center/activeCenter'
import { useUserStore } from '@/core/session/userStore'
import { writeStored } from '@/utils/storedText'

/** Returns the centre and role of the side menu. Both follow changes in other windows. */
export function useCurrentPlace() {
  const route = useRoute()
  const user = useUserStore()
  const center = computed(() => String(route.params.code || sessionStorage.getItem('active_center') || ''))
  const liveRole = () => user.role || user.activeRole
  const role = ref(readRole())
  const centerName = ref('')

  watch(
    liveRole,
    (next) => {
      if (!next) return
      role.value = next
      writeStored('active_role', next, () => sessionStorage)
    },
    { immediate: true },
  )
  watch([() => user.activeCenter, () => center.value], readCenterName)
  onMounted(readCenterName)
  useEventListener(window, 'active_role_updated', updateRole)
  useEventListener(window, 'storage', followStorage)
  return { center, role, centerName }

  function readRole() {
    return liveRole() || sessionStorage.getItem('active_role') || 'member'
  }
  function updateRole() {
    role.value = readRole()
  }
  function followStorage({ key }: StorageEvent) {
    if (key === 'active_role') updateRole()
    if (key === 'active_role' || key === 'active_center' || key === 'active_center_name') readCenterName()
    // Another window has renamed the centre. Keep the new name for this window: the shared one is replaced when
    // another centre is opened.
    if (key === 'active_center_name' && center.value === user.activeCenter)
      writeStored('active_center_name', centerName.value, () => sessionStorage)
  }
  function readCenterName() {
    centerName.value = storedCenterName(center.value)
  }
}
