/*
 * Starts the benchmarks from the command line, and serves as the entry point of their child
 * processes too. With the marker as first argument it runs a single job with the arguments that
 * follow; otherwise it measures the wanted areas one after another and prints each when it is
 * done.
 */
import { benchAssistant } from './areas/assistant'
import { benchGitLab } from './areas/gitlab'
import { benchInsights } from './areas/insights'
import { benchJira } from './areas/jira'
import { benchOpening } from './areas/opening'
import { benchPage } from './areas/page'
import { benchShell } from './areas/shell'
import { benchStore } from './areas/store'
import { benchSync } from './areas/sync'
import { answerOnSocket } from './jobs/answerOnSocket'
import { mirrorGitLab } from './jobs/mirrorGitLab'
import { mirrorJira } from './jobs/mirrorJira'
import { serveGitLab } from './jobs/serveGitLab'
import { serveJira } from './jobs/serveJira'
import { syncAfterPush } from './jobs/syncAfterPush'
import { IN_OWN_PROCESS } from './ownProcess'
import { printArea } from './printArea'

/**
 * The keys are the names accepted on the command line, and their order is the order of measuring:
 * asking for "sync store" still runs store first.
 */
const areas = {
  shell: benchShell,
  store: benchStore,
  jira: benchJira,
  gitlab: benchGitLab,
  sync: benchSync,
  assistant: benchAssistant,
  insights: benchInsights,
  page: benchPage,
  opening: benchOpening,
}
const jobs: Record<string, (...args: string[]) => Promise<void>> = {
  answerOnSocket,
  serveJira,
  mirrorJira,
  serveGitLab,
  mirrorGitLab,
  syncAfterPush,
}

const [first, job = '', ...args] = process.argv.slice(2)
if (first === IN_OWN_PROCESS) {
  // This process ends by itself when its parent lets go. If it were killed, its data folder would stay behind.
  process.once('disconnect', () => process.exit())
  await jobs[job]?.(...args)
} else {
  const wanted = process.argv.slice(2)
  // Names are checked before anything is measured, so a typing error does not surface after
  // minutes of work.
  const unknown = wanted.find(name => !(name in areas))
  if (unknown) throw new Error(`There is no area "${unknown}", only ${Object.keys(areas).join(', ')}.`)
  for (const [name, measure] of Object.entries(areas)) {
    if (!wanted.length || wanted.includes(name)) printArea(await measure())
  }
}
