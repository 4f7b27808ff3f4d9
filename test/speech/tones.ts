const RATE = 16_000
const WINDOW = 800
const LOWEST_HZ = 500
const STEP_HZ = 150
/** Quieter than this is silence. */
const LEAST_LEVEL = 300
const LEAST_SHARE = 0.5

/** What the stand-ins understand: each word is a tone of its own. */
export const words = [
  'fixed',
  'tested',
  'reviewed',
  'released',
  'refunds',
  'invoices',
  'yesterday',
  'today',
  'blocked',
  'done',
] as const
export type Word = (typeof words)[number]

export function toneOf(word: Word): number {
  return LOWEST_HZ + words.indexOf(word) * STEP_HZ
}

/** The words as sound, with a short pause after each: 16-bit samples, one channel, 16,000 a second. */
export function speakTones(...spoken: Word[]): Int16Array {
  const length = RATE * 0.4
  return Int16Array.from({ length: length * spoken.length }, (_, index) => {
    const word = spoken[Math.floor(index / length)]!
    const isPause = index % length > length * 0.75
    return isPause ? 0 : Math.round(8000 * Math.sin((2 * Math.PI * toneOf(word) * index) / RATE))
  })
}

/** The words in a piece of sound, and how long it has been silent since the last one. */
export function hearTones(sound: Int16Array): { heard: string[]; silentMs: number } {
  const heard: string[] = []
  let [before, last]: (string | undefined)[] = []
  let silentWindows = 0
  for (let start = 0; start + WINDOW <= sound.length; start += WINDOW) {
    const word = hearWord(sound.subarray(start, start + WINDOW))
    // A word counts once it fills two windows in a row, so that the edges of a tone are never taken for another.
    if (word && word === before && word !== last) heard.push(word)
    if (word === before) last = word
    before = word
    silentWindows = word ? 0 : silentWindows + 1
  }
  return { heard, silentMs: (silentWindows * WINDOW * 1000) / RATE }
}

/** The samples of a WAV file as the application writes it. */
export function readWav(file: Uint8Array): Int16Array {
  const samples = Buffer.from(file).subarray(44)
  return new Int16Array(Uint8Array.from(samples).buffer, 0, Math.floor(samples.length / 2))
}

function hearWord(sound: Int16Array): string | undefined {
  const power = sound.reduce((sum, sample) => sum + sample * sample, 0) / sound.length
  if (power < LEAST_LEVEL ** 2 / 2) return undefined
  const levels = words.map(word => levelOf(sound, toneOf(word)))
  const loudest = Math.max(...levels)
  // People talking hold these tones too, among many others.
  return loudest ** 2 / 2 > power * LEAST_SHARE ? words[levels.indexOf(loudest)] : undefined
}

/** How loud one frequency is. */
function levelOf(sound: Int16Array, frequency: number): number {
  const angle = (2 * Math.PI * frequency) / RATE
  let [real, imaginary] = [0, 0]
  sound.forEach((sample, index) => {
    real += sample * Math.cos(angle * index)
    imaginary += sample * Math.sin(angle * index)
  })
  return (2 * Math.hypot(real, imaginary)) / sound.length
}
