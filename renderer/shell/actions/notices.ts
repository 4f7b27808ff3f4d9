import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'

export function showFailure({ set }: AppStore, error: unknown, fallback: string): void {
  set({ appNotice: { kind: 'error', text: failureText(error, fallback) } })
}
