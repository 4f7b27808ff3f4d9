import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'
import { connectWorkspace } from './connectWorkspace'
import { startDemoSite } from './startDemoSite'

const jira = await startDemoSite()
const gitlab = await startGitLabSite({ name: jira.account.displayName, email: jira.account.email })
console.log('Starting QuartzMill beside a made-up company. Nothing leaves this machine.')

const app = await launchApp()
app.process.once('exit', code => process.exit(code ?? 0))
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void app.stop())
await connectWorkspace(app.page, jira, gitlab)

console.log(`
The window is ready. Its data lies in a passing folder and goes when the window closes.
To connect another workspace by hand:
  Jira    ${jira.url}   ${jira.account.email}   ${jira.account.apiToken}
  GitLab  ${gitlab.url}   ${gitlab.accessToken}`)
