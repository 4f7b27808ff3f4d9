import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { type DialogRequest, dialogCommands, type FileFilter } from './dialogCommands'
import { runCommand } from './runCommand'

/** The path of an existing file, or undefined when the user chose none. */
export function showOpenDialog(options: { title: string; filter: FileFilter }): Promise<string | undefined> {
  return showDialog({ kind: 'open', text: join(homedir(), '/'), ...options })
}

/** The path to write to, or undefined when the user chose none. An existing file may be replaced. */
export async function showSaveDialog(options: {
  title: string
  suggestedName: string
  filter: FileFilter
}): Promise<string | undefined> {
  const { title, filter } = options
  const ending = `.${filter.extension}`
  let text = join(homedir(), options.suggestedName)
  for (;;) {
    const chosen = await showDialog({ kind: 'save', title, text, filter })
    if (!chosen || chosen.toLowerCase().endsWith(ending)) return chosen
    text = chosen + ending
    // The user agreed to replace what had the name as typed; another file has to be asked for again.
    if (!existsSync(text)) return text
  }
}

/** Tells the user of a failure that ends the application, in a dialog where there can be one. */
export async function showErrorBox(title: string, message: string): Promise<void> {
  console.error(`${title}: ${message}`)
  await showDialog({ kind: 'error', title, text: message }).catch(() => {})
}

async function showDialog(request: DialogRequest): Promise<string | undefined> {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) {
    throw new Error('There is no display to show a dialog on.')
  }
  for (const { command, args, env } of dialogCommands(request)) {
    const { code, output } = await runCommand(command, args, env)
    if (code !== undefined) return code === 0 && output ? output : undefined
  }
  throw new Error('File dialogs need the program zenity or kdialog. Install one of them and try again.')
}
