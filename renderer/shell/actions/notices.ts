import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../appStore'

export function showFailure({ set }: AppStore, error: unknown, fallback: string): void {
  set({ appNotice: { kind: 'error', text: failureText(error, fallback) } })
}
