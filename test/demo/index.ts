import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startCloud } from '../cloud/startCloud'
import { startGateway } from '../gateway/startGateway'
import { startSpeechServices } from '../speech/startSpeechServices'
import { launchApp } from '../support/launchApp'
import { demoAnswers } from './answers'
import { connectWorkspace } from './connectWorkspace'
import { gatherTeam } from './gatherTeam'
import { proposePage } from './proposePage'
import { speakName } from './speakName'
import { startDemoGitLab } from './startDemoGitLab'
import { startDemoSite } from './startDemoSite'

const jira = await startDemoSite()
const gitlab = await startDemoGitLab(jira.issues)
const gateway = await startGateway({ scripts: demoAnswers, pace: 'words' })
const voices = [{ voice_id: 'voice-alba', name: 'Alba', category: 'premade', preview_url: null }]
const speech = await startSpeechServices({ voices, speak: speakName })
const cloud = await startCloud({ speech })
// Whatever workspace is put there may read what the company has connected.
cloud.setup.onWorkspace = id => {
  cloud.connectJira(id, jira)
  cloud.connectGitLab(id, gitlab)
}
const env = { ...speech.env, ...cloud.env, QUARTZMILL_GATEWAY_URL: gateway.url }
console.log('Starting QuartzMill beside a made-up company. Nothing leaves this machine.')

const dataDir = await mkdtemp(join(tmpdir(), 'quartzmill-demo-'))
let app = await launchApp({ dataDir, env })
// The handler reads app when the signal comes, so it stops the one running then, even after a
// restart.
for (const signal of ['SIGHUP', 'SIGINT', 'SIGTERM'] as const) process.once(signal, () => void app.stop())
try {
  await proposePage(app.page)
  await connectWorkspace(app.page, jira, gitlab, gateway)
  await gatherTeam(app.page, speech)
  console.log(`
The window is ready. Its data lies in a passing folder and goes when the window closes.
Kill process ${app.process.pid} in the middle of a sync, and QuartzMill starts again with the same data.
To connect another workspace by hand:
  Jira    ${jira.url}   ${jira.account.email}   ${jira.account.apiToken}
  GitLab  ${gitlab.url}   ${gitlab.account.token}
  OpenRouter  ${gateway.apiKey}
  Deepgram, AssemblyAI  ${speech.apiKey}`)
  await app.ended
  // Only a SIGKILL leads to a new start, with the same dataDir so that the data is still there.
  // Any other end leaves the loop.
  while (app.process.signalCode === 'SIGKILL') {
    await app.stop()
    app = await launchApp({ dataDir, env })
    console.log(`Started again, as process ${app.process.pid}.`)
    await app.ended
  }
} finally {
  // The app stops before its folder is removed, as it might still be writing there. This also runs
  // when a step above fails.
  await app.stop()
  await Promise.all([rm(dataDir, { recursive: true, force: true, maxRetries: 5 }), gitlab.stop()])
}
// Exits outright, as the other servers started here are still listening. The exit code is null
// after a signal, and then counts as 0.
process.exit(app.process.exitCode ?? 0)
