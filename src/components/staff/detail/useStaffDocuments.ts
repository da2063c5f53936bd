import { computed, ref, toValue, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import type { LocationQueryRaw } from 'vue-router'
import { loadAttestationAccess } from '@/api/attestations'
import { emptyContractPermissions, normalizeContractPermissions, readContractSettings } from '@/api/contracts'
import { isFormerEmployee, type Staff } from '@/api/staff'
import { useLoad } from '@/composables/useLoad'
import '@/core/events'
import { onPageReturn } from '@/core/pageReturn'
import { EXTENSION_ROLES } from '@/core/session/roles'

/** Links from an employee's page to contracts and certificates, if the user may open them. */
export function useStaffDocuments(
  center: string,
  role: MaybeRefOrGetter<string>,
  staff: MaybeRefOrGetter<Pick<Staff, 'id' | 'status'> | undefined>,
) {
  const key = () => [center, toValue(role)]
  const contracts = useLoad({
    key: () => EXTENSION_ROLES.includes(toValue(role)) && key(),
    // If the settings fail to load, no links are shown.
    read: ([code], signal) =>
      readContractSettings(code!, signal).then(normalizeContractPermissions, () => emptyContractPermissions),
    failure: '',
  })
  const attestations = useLoad({
    key,
    read: ([code, who]) => loadAttestationAccess(code!, who!),
    failure: '',
  })

  /** Whether contracts have been switched off; this overrides a response that is still loading. */
  const isSwitchedOff = ref(false)
  const contract = computed(() => (isSwitchedOff.value ? undefined : contracts.data.value))

  onPageReturn(() => contracts.loading.value || readContracts())
  useEventListener(window, 'tools-usage-changed', ({ detail }) => {
    if (detail.code !== center || detail.toolId !== 'employment-contracts') return
    if (detail.enabled) readContracts()
    else isSwitchedOff.value = true
  })
  function readContracts() {
    isSwitchedOff.value = false
    void contracts.reload()
  }

  const isOffered = computed(() => !!contract.value?.view || !!attestations.data.value?.staff_view)
  const links = computed(() => {
    const { id, status } = toValue(staff) ?? {}
    if (!id) return []
    const attestation = attestations.data.value
    const person = String(id)
    const path = `/center/${encodeURIComponent(center)}/extensions/contracts`
    const documents = (query: LocationQueryRaw) => ({
      name: 'DocumentCertificates',
      params: { code: center },
      query,
    })
    return [
      contract.value?.manage && {
        label: '근로계약 작성',
        icon: 'i-lucide-file-pen-line',
        to: { path: `${path}/new`, query: { staff: person } },
      },
      contract.value?.view && {
        label: '근로계약 내역',
        icon: 'i-lucide-files',
        to: { path, query: { staff: person } },
      },
      // The certificate confirms current employment.
      attestation?.staff_issue &&
        !isFormerEmployee({ status }) && {
          label: '재직증명서 발급',
          icon: 'i-lucide-file-badge',
          to: documents({ kind: 'employment', person, tab: 'issue' }),
        },
      attestation?.staff_view && {
        label: '증명서 발급 내역',
        icon: 'i-lucide-history',
        to: documents({ audience: 'staff', person, tab: 'history' }),
      },
    ].filter((link) => !!link)
  })
  return { isOffered, links }
}
