import { toValue, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { isComposingKey } from '@/utils/composing'
import type { CommandAccelerator, RouteCommand } from './routeCommands'

export type { CommandAccelerator, RouteCommand } from './routeCommands'

type SystemAction = 'reload' | 'reload-ignoring-cache' | 'back' | 'forward' | 'help'
export interface SystemCommand {
  id: SystemAction
  type: 'system'
  action: SystemAction
}

interface GlobalShortcuts {
  enabled?: MaybeRefOrGetter<boolean>
  commands: MaybeRefOrGetter<RouteCommand[]>
  onExecute: (command: RouteCommand | SystemCommand) => void
  onOpenHelp?: () => void
}

/** Runs shortcuts on every screen while the component is mounted. */
export function useGlobalShortcuts({ enabled = true, commands, onExecute, onOpenHelp }: GlobalShortcuts) {
  useEventListener(window, 'keydown', press, { capture: true })

  function press(event: KeyboardEvent) {
    if (!toValue(enabled) || isComposingKey(event) || event.repeat) return
    const run = actionFor(event)
    if (!run) return
    event.preventDefault()
    event.stopPropagation()
    run()
  }

  /** Returns the action for a key; `undefined` if it has none here. */
  function actionFor(event: KeyboardEvent): (() => unknown) | undefined {
    const action = systemAction(event)
    if (action === 'help') return onOpenHelp
    if (action) return () => onExecute({ id: action, type: 'system', action })
    if (isEditableTarget(event.target)) return undefined
    const command = toValue(commands).find(({ accelerator }) => matchesAccelerator(event, accelerator))
    return command && (() => onExecute(command))
  }
}

const normalized = (key: string | undefined) => (key ?? '').trim().toLowerCase()

function systemAction(event: KeyboardEvent): SystemAction | undefined {
  const keys = [normalized(event.key), normalized(event.code)]
  const ctrl = event.ctrlKey || event.metaKey
  if (ctrl && keys[0] === 'r') return event.shiftKey ? 'reload-ignoring-cache' : 'reload'
  if (keys.includes('f5')) return 'reload'
  if (keys.includes('f1')) return 'help'
  if (event.altKey && !ctrl && keys[0] === 'arrowleft') return 'back'
  if (event.altKey && !ctrl && keys[0] === 'arrowright') return 'forward'
  return undefined
}

const matchesAccelerator = (event: KeyboardEvent, accelerator: CommandAccelerator | undefined) =>
  !!accelerator?.key &&
  normalized(event.key) === normalized(accelerator.key) &&
  event.ctrlKey === accelerator.ctrl &&
  event.altKey === accelerator.alt &&
  event.shiftKey === accelerator.shift &&
  event.metaKey === accelerator.meta

export const isEditableTarget = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest('input, textarea, select, [contenteditable="true"]')
