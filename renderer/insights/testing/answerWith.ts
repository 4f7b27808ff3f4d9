import type { QuartzMillBridge } from '../../../shared/contract'

/** Lets the back end answer as given, and say nothing of its own. */
export function answerWith(answers: Partial<QuartzMillBridge>): void {
  const quiet: Partial<QuartzMillBridge> = {
    inWorkspace: () => window.quartzMill,
    onLongTaskProgress: () => () => {},
    onSyncStatusChanged: () => () => {},
  }
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: { ...quiet, ...answers } })
}
