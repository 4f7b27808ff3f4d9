import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { dataFolder } from '../platform/folders'

/** Holds about a month of busy days. Then a new file begins, and the last full one is kept beside it. */
const LARGEST_FILE = 5_000_000

type LogLevel = 'info' | 'warn' | 'error'

/** Logs a phase, a project or a failure. It isn't for each item of a long list: every line is written at once. */
export function logMain(level: LogLevel, scope: string, message: string, detail?: unknown): void {
  const line = formatLine(level, scope, message, detail)
  const write = level === 'info' ? console.log : console[level]
  write(line)
  writeLogFile(line)
}

export function summarizeError(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

function formatLine(level: LogLevel, scope: string, message: string, detail: unknown): string {
  const line = `${new Date().toISOString()} [${level}] ${scope}: ${message}`
  if (detail === undefined) return line
  return `${line} ${typeof detail === 'string' ? detail : JSON.stringify(detail)}`
}

/** A full disk or a missing permission loses the line from the file only. */
function writeLogFile(line: string): void {
  try {
    const folder = join(dataFolder(), 'logs')
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const file = join(folder, 'main.log')
    if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGEST_FILE)
      renameSync(file, join(folder, 'main.earlier.log'))
    appendFileSync(file, `${line}\n`)
  } catch {}
}
