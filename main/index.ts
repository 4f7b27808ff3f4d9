import { beforeQuit, onLastWindowClosed, quit, showErrorBox, whenReady } from '../platform'
import { followProxySettings } from './http/followProxySettings'
import { logMain, summarizeError } from './log'
import { forgetTexts } from './shell/connections/forgetTexts'
import { openSecrets } from './shell/connections/openSecrets'
import { openStore } from './shell/openStore'
import { registerIpcHandlers } from './shell/requests/registerIpcHandlers'
import { finishSaving } from './shell/requests/saving'
import { startAutoSyncScheduler } from './shell/sync/autoSyncScheduler'
import { createWindow } from './shell/window/createWindow'

// Background work that fails unheard must not take the window with it.
process.on('unhandledRejection', error => {
  logMain('error', 'process', 'Background work failed', { error: summarizeError(error) })
})
// The console goes with the terminal in which the application was started. What is logged after that is lost there, and
// must not end the application.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
beforeQuit(finishSaving)
onLastWindowClosed(() => void quit())

try {
  await whenReady()
  openStore()
  followProxySettings()
  registerIpcHandlers()
  void openSecrets()
  await createWindow()
  startAutoSyncScheduler()
  forgetTexts()
} catch (error) {
  await showErrorBox("QuartzMill can't start", summarizeError(error))
  await quit(1)
}
