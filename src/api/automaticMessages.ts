import { listOf } from '@/utils/listOf'
import { request } from './request'

/** A template for KakaoTalk messages that has been approved for this centre. */
export interface AlimTalkTemplate {
  templateCode: string
  templateName: string
  template?: string
  content?: string
  contents?: string
}
/** Texts and template codes of the automatic messages, by the server's field names. */
export type AutomaticMessageSetting = Record<string, string | null | undefined>

export const readAutomaticMessages = (center: string, signal?: AbortSignal) =>
  request.get<AutomaticMessageSetting>(center, '/center/setting/', { signal })

export const listAlimTalkTemplates = async (center: string, signal: AbortSignal) =>
  listOf<AlimTalkTemplate>(await request.get(center, '/notification/templates/', { signal }))

export const changeAutomaticMessages = (center: string, fields: Record<string, string>) =>
  request.patch(center, '/center/setting/', fields)
