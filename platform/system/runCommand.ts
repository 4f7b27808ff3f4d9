import { execFile } from 'node:child_process'

export interface CommandResult {
  /** Undefined when there is no such command. */
  code: number | undefined
  output: string
}

/** Runs a system command to its end; whatever it answers is no failure. */
export function runCommand(
  command: string,
  args: string[],
  env: Record<string, string> = {},
): Promise<CommandResult> {
  return new Promise(resolve => {
    execFile(command, args, { env: { ...process.env, ...env }, windowsHide: true }, (error, output) => {
      const code = error ? error.code : 0
      resolve({ code: typeof code === 'number' ? code : undefined, output: output.trim() })
    })
  })
}
