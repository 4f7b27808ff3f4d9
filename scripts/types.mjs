/*
 * Runs just the type checks, one tsc process per project, without setting up or building.
 */
import { runAll, typeChecks } from './runAll.mjs'

await runAll(typeChecks)
