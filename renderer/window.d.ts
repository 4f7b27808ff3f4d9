import type { QuartzMillBridge } from '../shared/contract'

declare global {
  interface Window {
    /** The back end, as far as the page may reach it. */
    readonly quartzMill: QuartzMillBridge
  }
}
