import type { Host } from './ShellProps'

/** The assistant's rail at the right, once there is one. */
export const assistantHost = undefined as Host | undefined
