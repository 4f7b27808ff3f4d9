import { win32 } from 'node:path'

export interface DialogRequest {
  kind: 'open' | 'save' | 'error'
  title: string
  /** The message of an error, otherwise the path to begin with. */
  text: string
  filter?: FileFilter
}

export interface FileFilter {
  name: string
  /** The ending of the file's name, without a dot. */
  extension: string
}

export interface DialogCommand {
  command: string
  args: string[]
  env?: Record<string, string>
}

/** The programs that can show a dialog here, the best first. Each prints the chosen path, if any. */
export function dialogCommands(request: DialogRequest, platform = process.platform): DialogCommand[] {
  if (platform === 'darwin') return [appleScript(request)]
  if (platform === 'win32') return [powerShell(request)]
  const commands = [zenity(request), kdialog(request)]
  return process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ? commands.reverse() : commands
}

function zenity({ kind, title, text, filter }: DialogRequest): DialogCommand {
  const args = [`--title=${title}`]
  if (kind === 'error') args.push('--error', '--no-markup', `--text=${text}`)
  else args.push('--file-selection', `--filename=${text}`)
  if (kind === 'save') args.push('--save', '--confirm-overwrite')
  if (filter) args.push(`--file-filter=${filter.name} | *.${filter.extension}`)
  return { command: 'zenity', args }
}

function kdialog({ kind, title, text, filter }: DialogRequest): DialogCommand {
  const option = { open: '--getopenfilename', save: '--getsavefilename', error: '--error' }[kind]
  const pattern = filter ? [`${filter.name} (*.${filter.extension})`] : []
  return { command: 'kdialog', args: ['--title', title, option, text, ...pattern] }
}

const APPLE_SCRIPTS = {
  open: ['POSIX path of (choose file with prompt (item 1 of argv) of type {item 3 of argv})'],
  save: ['POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv))'],
  error: ['display alert (item 1 of argv) message (item 2 of argv) as critical'],
}

/** Texts reach the scripts as arguments or variables, never as a part of the script. */
function appleScript({ kind, title, text, filter }: DialogRequest): DialogCommand {
  const script = ['on run argv', 'activate', ...APPLE_SCRIPTS[kind], 'end run']
  const subject = kind === 'save' ? text.slice(text.lastIndexOf('/') + 1) : text
  return {
    command: 'osascript',
    args: [...script.flatMap(line => ['-e', line]), title, subject, filter?.extension ?? ''],
  }
}

function powerShell({ kind, title, text, filter }: DialogRequest): DialogCommand {
  const fileDialog = (type: string) => `
    $dialog = New-Object System.Windows.Forms.${type}
    $dialog.Title = $env:DIALOG_TITLE
    $dialog.InitialDirectory = $env:DIALOG_FOLDER
    $dialog.FileName = $env:DIALOG_NAME
    $dialog.Filter = $env:DIALOG_FILTER
    if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.FileName) }`
  const body = {
    open: fileDialog('OpenFileDialog'),
    save: fileDialog('SaveFileDialog'),
    error: `
    [void][System.Windows.Forms.MessageBox]::Show($owner, $env:DIALOG_TEXT, $env:DIALOG_TITLE, 'OK', 'Error')`,
  }[kind]
  const script = `
    [Console]::OutputEncoding = [Text.Encoding]::UTF8
    Add-Type -AssemblyName System.Windows.Forms
    $owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }${body}`
  return {
    command: 'powershell.exe',
    args: ['-NoProfile', '-STA', '-Command', script],
    env: {
      DIALOG_TITLE: title,
      DIALOG_TEXT: text,
      // With the whole path as its name, a file may land there although another folder was picked.
      DIALOG_FOLDER: kind === 'save' ? win32.dirname(text) : text,
      DIALOG_NAME: kind === 'save' ? win32.basename(text) : '',
      DIALOG_FILTER: filter ? `${filter.name}|*.${filter.extension}` : '',
    },
  }
}
