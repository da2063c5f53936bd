import type { CenterSetting } from './useCenterSetting'
import { useDriveFolder } from './useDriveFolder'
import { useDriveLink } from './useDriveLink'
import { usePopbillLink } from './usePopbillLink'
import { useSenderNumberWindow } from './useSenderNumberWindow'

export type Integrations = ReturnType<typeof useIntegrations>

/** What goes on with the outside services, whichever tab of the settings page is shown. */
export function useIntegrations(setting: CenterSetting) {
  const popbill = usePopbillLink(setting)
  return {
    drive: useDriveLink(setting),
    folder: useDriveFolder(setting),
    popbill,
    management: useSenderNumberWindow(setting.center, popbill.loadNumbers),
  }
}
