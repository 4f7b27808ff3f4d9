import { existsSync, readFileSync } from 'node:fs'
import { silentMp3 } from '../speech/silentMp3'
import { plainName } from './people'

/** The demo's recordings are named after what they say: everybody's name, and what opens and ends a standup. */
export function speakName(text: string): Buffer {
  const name = plainName(text)
    .replaceAll(/[^a-z ]/g, '')
    .replaceAll(' ', '-')
  const file = `test/demo/voices/${name}.mp3`
  return existsSync(file) ? readFileSync(file) : silentMp3(1)
}
