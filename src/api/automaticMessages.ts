import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

/** A message that the service for KakaoTalk messages has approved for this centre. */
export interface AlimTalkTemplate {
  templateCode: string
  templateName: string
  template?: string
  content?: string
  contents?: string
}
/** Texts and template codes of the automatic messages, by the server's field names. */
export type AutomaticMessageSetting = Record<string, string | null | undefined>

export const readAutomaticMessages = async (center: string, signal: AbortSignal) =>
  (await apiClient.get<AutomaticMessageSetting>('/center/setting/', inCenter(center, signal))).data

export async function readAlimTalkTemplates(center: string, signal: AbortSignal) {
  const { data } = await apiClient.get<unknown>('/notification/templates/', inCenter(center, signal))
  return Array.isArray(data) ? (data as AlimTalkTemplate[]) : []
}

export const changeAutomaticMessages = (center: string, fields: Record<string, string>) =>
  apiClient.patch('/center/setting/', fields, inCenter(center))
