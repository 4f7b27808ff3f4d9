import { runCommand } from './runCommand'

export type MediaKind = 'microphone' | 'screen'
export type MediaAccess = 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown'

const QUESTIONS: Record<MediaKind, string> = {
  microphone: `
    ObjC.import('AVFoundation')
    const states = ['not-determined', 'restricted', 'denied', 'granted']
    states[$.AVCaptureDevice.authorizationStatusForMediaType($.AVMediaTypeAudio)]`,
  screen: `
    ObjC.import('CoreGraphics')
    ObjC.bindFunction('CGPreflightScreenCaptureAccess', ['bool', []])
    $.CGPreflightScreenCaptureAccess() ? 'granted' : 'denied'`,
}

const SETTINGS: Record<MediaKind, string> = {
  microphone: 'Privacy_Microphone',
  screen: 'Privacy_ScreenCapture',
}

/** What the system lets the application record, without asking the user. Only macOS keeps it from anything. */
export async function mediaAccess(kind: MediaKind): Promise<MediaAccess> {
  if (process.platform !== 'darwin') return 'granted'
  const { output } = await runCommand('osascript', ['-l', 'JavaScript', '-e', QUESTIONS[kind]])
  const known: MediaAccess[] = ['granted', 'denied', 'restricted', 'not-determined']
  return known.find(state => state === output) ?? 'unknown'
}

/** Opens the page of the system's settings where the user decides it; only macOS has one. */
export async function openPrivacySettings(kind: MediaKind): Promise<void> {
  if (process.platform !== 'darwin') return
  await runCommand('open', [`x-apple.systempreferences:com.apple.preference.security?${SETTINGS[kind]}`])
}
