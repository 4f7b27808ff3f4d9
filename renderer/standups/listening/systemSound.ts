/** Anything that improves voices would turn the computer's output down for every program, and leave it so. */
const RAW = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }

const isMac = navigator.platform.startsWith('Mac')

let shared: Promise<MediaStreamTrack | undefined> | undefined
let holders = 0

/**
 * Keeps the computer's sound at hand until the returned function is called. Whoever records several times in a row
 * holds it meanwhile: getting it takes a moment, and shows the user a bar on some systems.
 */
export function holdSystemSound(): () => void {
  holders += 1
  let isHeld = true
  return () => {
    if (!isHeld) return
    isHeld = false
    holders -= 1
    if (holders > 0) return
    shared?.then(track => track?.stop())
    shared = undefined
  }
}

/**
 * The computer's sound for one recording, which stops it in the end; only while it is held. Nothing where it can't be
 * recorded. On a Mac that fails, since the user can permit it.
 */
export async function takeSystemSound(): Promise<MediaStreamTrack | undefined> {
  const asked = shared
  const known = await asked
  // The user may have ended it on the browser's own bar.
  if (known?.readyState !== 'live' && shared === asked) shared = requestSystemSound()
  const track = await shared
  if (!track && isMac)
    throw new Error('No system audio was captured. Grant Screen Recording permission and try again.')
  return track?.clone()
}

async function requestSystemSound(): Promise<MediaStreamTrack | undefined> {
  const wanted = { video: { displaySurface: 'window' }, windowAudio: 'system', audio: RAW }
  const display = await navigator.mediaDevices.getDisplayMedia(wanted).catch(() => undefined)
  for (const track of display?.getVideoTracks() ?? []) track.stop()
  return display?.getAudioTracks().find(({ readyState }) => readyState === 'live')
}
