import { spawn } from 'node:child_process'

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32.exe', 'url.dll,FileProtocolHandler'],
}
const HANDING_OVER_MS = 3000

/** Hands a web or mail address to the program that the user has chosen for it. */
export async function openAddress(address: string): Promise<void> {
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (!url || !['http:', 'https:', 'mailto:'].includes(url.protocol)) {
    throw new Error('Only web and mail addresses can be opened.')
  }
  const [command = 'xdg-open', ...args] = OPENERS[process.platform] ?? []
  await new Promise<void>((resolve, reject) => {
    const fail = () => reject(new Error(`The system has no program that opens ${url.protocol} addresses.`))
    const opener = spawn(command, [...args, url.href], { detached: true, stdio: 'ignore' })
    opener.once('error', fail)
    opener.once('exit', code => (code === 0 ? resolve() : fail()))
    // On some desktops the opener lasts as long as the browser it started.
    setTimeout(resolve, HANDING_OVER_MS).unref()
    opener.unref()
  })
}
