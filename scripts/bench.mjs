/*
 * Runs the benchmark program through runTool, which sets up, builds and bundles beforehand.
 */
import { runTool } from './runTool.mjs'

await runTool('test/bench/index.ts')
