import { runAll } from './runAll.mjs'

await runAll(
  ['main', 'bridge', 'renderer', 'test'].map(project => [`types of ${project}`, 'tsc', '-p', project]),
)
