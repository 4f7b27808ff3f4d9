import childProcess from 'node:child_process'
import { syncBuiltinESMExports } from 'node:module'

/**
 * Loaded into the application's process before its own code: its browser also listens on a port, which the application
 * itself never opens.
 */
const { spawn } = childProcess
childProcess.spawn = (command, args, options) => {
  const isBrowser = Array.isArray(args) && args.includes('--remote-debugging-pipe')
  return spawn(command, isBrowser ? ['--remote-debugging-port=0', ...args] : args, options)
}
syncBuiltinESMExports()
