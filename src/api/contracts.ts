import { request } from './request'

/** Whether the signed-in account has employment contracts of its own, from any centre. A failure counts as none. */
export async function hasOwnContracts(signal?: AbortSignal): Promise<boolean> {
  const options = { params: { page_size: 1 }, signal }
  try {
    const { count = 0 } = await request.get<{ count?: number }>('', '/documents/contracts/mine/', options)
    return count > 0
  } catch {
    return false
  }
}

interface ContractPermissions {
  enabled: boolean
  view: boolean
  manage: boolean
}
interface ContractSettings {
  enabled?: boolean
  center_name?: string
  permissions?: { view?: boolean; manage?: boolean }
}
export const emptyContractPermissions: ContractPermissions = { enabled: false, view: false, manage: false }

export const readContractSettings = (center: string, signal?: AbortSignal) =>
  request.get<ContractSettings>(center, '/documents/contracts/settings/', { signal })

/** Returns no permissions while the extension is off. */
export function normalizeContractPermissions(settings?: ContractSettings): ContractPermissions {
  if (settings?.enabled !== true) return emptyContractPermissions
  const { view, manage } = settings.permissions ?? {}
  return { enabled: true, view: view === true, manage: manage === true }
}
