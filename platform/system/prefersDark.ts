/*
 * Asks the operating system for its colour scheme through a command line tool and tests the
 * printed answer against that platform's pattern. The call is synchronous, so the process stands
 * still until the tool ends, for about a second at most.
 */
import { execFileSync } from 'node:child_process'

const QUESTIONS: Partial<Record<NodeJS.Platform, { command: string[]; dark: RegExp }>> = {
  darwin: { command: ['defaults', 'read', '-g', 'AppleInterfaceStyle'], dark: /Dark/ },
  win32: {
    command: [
      'reg',
      'query',
      'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize',
      '/v',
      'AppsUseLightTheme',
    ],
    dark: /0x0\b/,
  },
  linux: {
    command: [
      'gdbus',
      'call',
      '--session',
      '--dest=org.freedesktop.portal.Desktop',
      '--object-path=/org/freedesktop/portal/desktop',
      '--method=org.freedesktop.portal.Settings.Read',
      'org.freedesktop.appearance',
      'color-scheme',
    ],
    dark: /uint32 1\b/,
  },
}

/** Whether the system shows dark colours; false where it doesn't say. */
export function prefersDark(): boolean {
  const question = QUESTIONS[process.platform]
  if (!question) return false
  const [command = '', ...args] = question.command
  try {
    // A missing program, a non-zero exit code and the timeout all throw here, and so count as not
    // dark.
    const answer = execFileSync(command, args, {
      encoding: 'utf8',
      timeout: 1000,
      stdio: ['ignore', 'pipe', 'ignore'],
      windowsHide: true,
    })
    // On Windows the value says whether light is on, so 0x0 means dark.
    return question.dark.test(answer)
  } catch {
    return false
  }
}
