/*
 * Runs the demo program through runTool, which sets up, builds and bundles beforehand.
 */
import { runTool } from './runTool.mjs'

await runTool('test/demo/index.ts')
