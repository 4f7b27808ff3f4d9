/*
 * Checks how dialogs and addresses reach the programs of the desktop. The Windows command is only
 * built and inspected, which works on every system. The Linux tests put small shell scripts into a
 * temporary folder that is the whole PATH, let the real code start them, and then read back the
 * arguments that the last script noted.
 */
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dialogCommands } from './dialogCommands'
import { showOpenDialog, showSaveDialog } from './dialogs'
import { openAddress } from './openAddress'

// Other tests have a stand-in for it.
vi.unmock('./openAddress')

const filter = { name: 'QuartzMill workspace', extension: 'json' }
let folder: string

/** A stand-in for a program of the desktop, which notes its arguments and ends as told. */
function install(name: string, script: string): void {
  const path = join(folder, name)
  // Each run overwrites the note, so it holds the arguments of the latest call only, one per line.
  writeFileSync(path, `#!/bin/sh\nprintf '%s\\n' "$@" > '${folder}/asked'\n${script}\n`)
  chmodSync(path, 0o755)
}

function asked(): string[] {
  return existsSync(join(folder, 'asked'))
    ? readFileSync(join(folder, 'asked'), 'utf8').trimEnd().split('\n')
    : []
}

test.each([
  { kind: 'save', text: 'C:\\Users\\me\\Ferry lab.json', folder: 'C:\\Users\\me', name: 'Ferry lab.json' },
  { kind: 'open', text: 'C:\\Users\\me\\', folder: 'C:\\Users\\me\\', name: '' },
] as const)('on Windows, a dialog to $kind a file begins in a folder that can be left', request => {
  const [command] = dialogCommands({ ...request, title: 'Workspace', filter }, 'win32')
  expect(command!.env).toMatchObject({ DIALOG_FOLDER: request.folder, DIALOG_NAME: request.name })
})

describe.runIf(process.platform === 'linux')('with the programs of a Linux desktop', () => {
  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'quartzmill-programs-'))
    // No installed zenity, kdialog or xdg-open can be found now. The scripts still run, because
    // /bin/sh is an absolute path and they use nothing but what the shell has built in.
    vi.stubEnv('PATH', folder)
    vi.stubEnv('DISPLAY', ':0')
  })

  afterEach(() => {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  })

  test('a file is chosen with the program that is there', async () => {
    const open = () => showOpenDialog({ title: 'Import workspace', filter })
    await expect(open()).rejects.toThrow('zenity or kdialog')
    install('kdialog', 'echo "/home/me/Zürich 1.json"')
    expect(await open()).toBe('/home/me/Zürich 1.json')
    // An exit code of 1 counts as the user's answer, so kdialog, though still installed, isn't
    // tried after it.
    install('zenity', 'exit 1')
    expect(await open()).toBeUndefined()
    expect(asked()).toContain('--title=Import workspace')
    vi.stubEnv('DISPLAY', '')
    vi.stubEnv('WAYLAND_DISPLAY', '')
    await expect(open()).rejects.toThrow('no display')
  })

  test('a file that is saved gets its ending, and replaces no other unasked', async () => {
    writeFileSync(join(folder, 'taken.json'), '')
    // The dialog is answered with "taken" first, and with "free" the second time.
    install(
      'zenity',
      `[ -e '${folder}/again' ] && echo '${folder}/free' || echo '${folder}/taken'; : > '${folder}/again'`,
    )
    // The first answer becomes taken.json, which exists, so the dialog is shown again; the second
    // becomes free.json, which doesn't, and is returned.
    const saved = await showSaveDialog({ title: 'Export workspace', suggestedName: 'a.json', filter })
    expect(saved).toBe(join(folder, 'free.json'))
    // The second dialog began with the completed name.
    expect(asked()).toContain(`--filename=${folder}/taken.json`)
  })

  test('web and mail addresses are handed over, and no others', async () => {
    install('xdg-open', '')
    await openAddress('https://example.com/a b?c=d&e')
    expect(asked()).toEqual(['https://example.com/a%20b?c=d&e'])
    await openAddress('mailto:someone@example.com')
    expect(asked()).toEqual(['mailto:someone@example.com'])
    for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'slack:channel', '-h', '']) {
      await expect(openAddress(address)).rejects.toThrow('Only web and mail')
    }
    // The note is still that of the mail address, so none of the refused ones started a program.
    expect(asked()).toEqual(['mailto:someone@example.com'])
    install('xdg-open', 'exit 3')
    await expect(openAddress('https://example.com')).rejects.toThrow('no program')
  })
})
