import type { AlimTalkTemplate, AutomaticMessageSetting } from '@/api/automaticMessages'
import { currentMemberTitle } from '@/utils/memberTerminology'
import { particleAfter } from '@/utils/particles'

export type Channel = 'message' | 'template'

/** An event about which a member is notified automatically. */
export interface MessageEvent {
  key: string
  /** Labels of the fields for its text message and its KakaoTalk template. */
  labels: Record<Channel, string>
  variables: string[]
  /** Lines of the default text, used until the centre writes its own. */
  text: string[]
  /** Without a template of its own, the event uses the one for payments by period. */
  inherits?: boolean
}

const CLOSING = [
  '',
  '더 좋은 교육을 위해 노력하겠습니다.',
  '감사합니다.',
  '',
  '{{ 상호명 }}',
  '{{ 전화번호 }}',
]
const NAME = '이름 : {{ 이름 }}'
const ACCOUNT = '납부계좌 : {{ 계좌 }}'
const AMOUNT = '납부금액 : {{ 금액 }}'
const DUE = '납부일 : {{ 납부일 }}'
const PAID = ['', '납부가 정상적으로 완료되었습니다.', '감사합니다.', '', '{{ 상호명 }}', '{{ 전화번호 }}']
const told = (what: string) => [`{{ 이름 }} {{ 호칭 }}이 ${what}`, '', '{{ 상호명 }}']

const event = (
  key: string,
  message: string,
  template: string,
  variables: string,
  text: string[],
): MessageEvent => ({
  key,
  labels: { message, template },
  variables: variables.split(' '),
  text,
  inherits: /^(count|one_time)_/.test(key),
})

export const GROUPS = [
  {
    label: '출결',
    events: [
      event(
        'attendance',
        '출석 메시지 (기간제)',
        '출석 알림 템플릿 코드 (기간제)',
        '이름 호칭 출석시간 상호명 전화번호',
        told('출석했습니다.'),
      ),
      event(
        'count_attendance',
        '출석 메시지 (횟수제)',
        '출석 알림 템플릿 코드 (횟수제)',
        '이름 호칭 출석시간 남은횟수 상호명 전화번호',
        told('출석했습니다. [{{ 남은횟수 }}회 남음]'),
      ),
      event(
        'leave',
        '하원 메시지',
        '하원 알림 템플릿 코드',
        '이름 호칭 상호명 전화번호',
        told('하원했습니다.'),
      ),
    ],
  },
  {
    label: '납부',
    events: [
      event(
        'payment',
        '납부 요청 메시지 (기간제)',
        '납부 요청 템플릿 코드 (기간제)',
        '이름 납부일 금액 계좌 납부명 수업명 상호명 전화번호',
        ['[교육비 안내]', '', NAME, DUE, AMOUNT, ACCOUNT, ...CLOSING],
      ),
      event(
        'count_payment',
        '납부 요청 메시지 (횟수제)',
        '납부 요청 템플릿 코드 (횟수제)',
        '이름 남은횟수 계좌 수업명 상호명 전화번호',
        [
          '[교육비 안내]',
          '',
          '이용 횟수와 기간을 확인하시고 수강 연장이 필요하면 문의해 주세요.',
          '',
          NAME,
          ACCOUNT,
          ...CLOSING,
        ],
      ),
      event(
        'one_time_payment',
        '납부 요청 메시지 (일회성)',
        '납부 요청 템플릿 코드 (일회성)',
        '이름 납부명 납부일 금액 계좌 상호명 전화번호',
        [
          '[납부 안내]',
          '',
          NAME,
          '납부명 : {{ 납부명 }}',
          DUE,
          AMOUNT,
          ACCOUNT,
          '',
          '감사합니다.',
          '',
          '{{ 상호명 }}',
          '{{ 전화번호 }}',
        ],
      ),
      event(
        'payment_complete',
        '납부 완료 메시지 (기간제)',
        '납부 완료 템플릿 코드 (기간제)',
        '이름 납부일 금액 계좌 납부명 수업명 상호명 전화번호',
        ['[납부 완료]', '', NAME, DUE, AMOUNT, ...PAID],
      ),
      event(
        'count_payment_complete',
        '납부 완료 메시지 (횟수제)',
        '납부 완료 템플릿 코드 (횟수제)',
        '이름 납부일 금액 남은횟수 계좌 수업명 상호명 전화번호',
        ['[납부 완료]', '', NAME, AMOUNT, '남은횟수 : {{ 남은횟수 }}', ...PAID],
      ),
      event(
        'one_time_payment_complete',
        '납부 완료 메시지 (일회성)',
        '납부 완료 템플릿 코드 (일회성)',
        '이름 납부명 납부일 금액 계좌 상호명 전화번호',
        ['[납부 완료]', '', NAME, '납부명 : {{ 납부명 }}', DUE, AMOUNT, ...PAID],
      ),
    ],
  },
  {
    label: '차량',
    events: [
      event(
        'boarding',
        '차량 탑승 메시지',
        '탑승 알림 템플릿 코드',
        '이름 호칭 상호명 전화번호',
        told('차량에 탑승했습니다.'),
      ),
      event(
        'off',
        '차량 하차 메시지',
        '하차 알림 템플릿 코드',
        '이름 호칭 상호명 전화번호',
        told('차량에서 하차했습니다.'),
      ),
    ],
  },
]
export const EVENTS = GROUPS.flatMap(({ events }) => events)

const ACCEPTED =
  '이름 호칭 상호명 전화번호 연락처 출석시간 하원시간 수업명 납부일 금액 계좌 남은횟수 납부명'.split(' ')
/** Placeholders look like {{ 이름 }} in text messages, and like #{이름} in approved KakaoTalk messages. */
const PLACEHOLDER = /\{\{(?<message>.*?)\}\}|#\{(?!\{)(?<template>.*?)\}/gs

/** The server's name of an event's text or template code. */
export const fieldOf = ({ key }: MessageEvent, channel: Channel) =>
  channel === 'message' ? `${key}_message` : `kakao_${key}_template_code`

/**
 * Returns the default text. The server replaces `{{ 호칭 }}` with the centre's word for its members, but not the
 * particle after it, which must fit that word.
 */
export const defaultText = ({ text }: MessageEvent) =>
  text.join('\n').replace('{{ 호칭 }}이', () => `{{ 호칭 }}${particleAfter('이', currentMemberTitle())}`)

/** Returns all texts and template codes of a record. Missing texts get their default; empty ones stay empty. */
export const messageValues = (record: AutomaticMessageSetting = {}): Record<string, string> =>
  Object.fromEntries(
    EVENTS.flatMap((one) => [
      [fieldOf(one, 'message'), record[fieldOf(one, 'message')] ?? defaultText(one)],
      [fieldOf(one, 'template'), record[fieldOf(one, 'template')] ?? ''],
    ]),
  )

export const templateText = ({ template, content, contents }: Partial<AlimTalkTemplate> = {}) =>
  template || content || contents || ''

/** Returns the placeholders of either channel, as written. */
export const placeholdersIn = (text: string) => [...new Set(text.match(PLACEHOLDER))]

/**
 * Returns an error that names the placeholders which the server wouldn't fill in. Those in the format of the other channel are
 * included.
 */
export function variableProblem(text: string, channel: Channel) {
  const unfilled = Array.from(text.matchAll(PLACEHOLDER)).flatMap(({ 0: whole, groups }) => {
    const name = groups![channel]?.trim()
    return ACCEPTED.includes(name!) ? [] : (name ?? whole)
  })
  const unknown = [...new Set(unfilled)]
  return unknown.length ? `지원하지 않는 변수: ${unknown.join(', ')}. 변수 이름을 확인해 주세요.` : ''
}

export function messageSize(text: string) {
  const bytes = new TextEncoder().encode(text).length
  return { bytes, kind: bytes <= 90 ? 'SMS' : 'LMS' }
}
