import type { CenterSetting } from './useCenterSetting'
import { useDriveFolder } from './useDriveFolder'
import { useDriveLink } from './useDriveLink'
import { usePopbillLink } from './usePopbillLink'
import { useSenderNumberWindow } from './useSenderNumberWindow'

export type Integrations = ReturnType<typeof useIntegrations>

/** The state of the external services, kept while the settings page switches tabs. */
export function useIntegrations(setting: CenterSetting) {
  const popbill = usePopbillLink(setting)
  return {
    drive: useDriveLink(setting),
    folder: useDriveFolder(setting),
    popbill,
    management: useSenderNumberWindow(setting.center, popbill.loadNumbers),
  }
}
