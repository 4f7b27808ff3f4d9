import { benchPage } from './areas/page'
import { benchShell } from './areas/shell'
import { benchStore } from './areas/store'
import { answerOnSocket } from './jobs/answerOnSocket'
import { IN_OWN_PROCESS } from './ownProcess'
import { printArea } from './printArea'

const areas = { shell: benchShell, store: benchStore, page: benchPage }
const jobs = { answerOnSocket }

const [first, job, ...args] = process.argv.slice(2)
if (first === IN_OWN_PROCESS) await jobs[job as keyof typeof jobs](...(args as [string]))
else {
  const wanted = process.argv.slice(2)
  for (const [name, measure] of Object.entries(areas)) {
    if (!wanted.length || wanted.includes(name)) printArea(await measure())
  }
}
