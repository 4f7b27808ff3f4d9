import { spawn } from 'node:child_process'
import { buildWhenChanged, root, setUp } from './setup.mjs'

setUp()
buildWhenChanged()

// Companies put certificates of their own into the system's store, which Node.js reads from version 22.19 on.
const SYSTEM_CERTIFICATES = '--use-system-ca'
const flags = process.allowedNodeEnvironmentFlags.has(SYSTEM_CERTIFICATES) ? [SYSTEM_CERTIFICATES] : []
const application = spawn(process.execPath, [...flags, 'build/main.js'], { cwd: root, stdio: 'inherit' })
// Ctrl+C and a closed terminal reach both; this process waits for the application's own end, since Windows ends what
// it has started together with it. There, passing a signal on would kill the application at once.
for (const signal of ['SIGHUP', 'SIGINT', 'SIGTERM']) {
  process.on(signal, () => process.platform === 'win32' || application.kill(signal))
}
application.on('exit', (code, signal) => process.exit(code ?? (signal ? 130 : 1)))
