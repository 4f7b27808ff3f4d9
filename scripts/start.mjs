import { spawn } from 'node:child_process'
import { buildWhenChanged, root, setUp } from './setup.mjs'

setUp()
buildWhenChanged()

const application = spawn(process.execPath, ['build/main.js'], { cwd: root, stdio: 'inherit' })
// Ctrl+C reaches both; this process waits for the application's own end.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal))
application.on('exit', (code, signal) => process.exit(code ?? (signal ? 130 : 1)))
