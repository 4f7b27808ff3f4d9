/*
 * Checks the media permission requests on two platforms by changing process.platform and replacing
 * the system command that tells the microphone's status. Elsewhere than on macOS everything is
 * granted without a command.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mediaRequests } from '../../shared/standups/media'
import { ask, testWindow } from '../shell/testing'

/**
 * Vitest moves vi.mock above the imports, so the mock it uses has to be hoisted too.
 */
const runCommand = vi.hoisted(() => vi.fn())
vi.mock('../../platform/system/runCommand', () => ({ runCommand }))

const { platform } = process
/**
 * A plain assignment doesn't change process.platform, so the property is redefined, and restored
 * after each test.
 */
const runOn = (name: NodeJS.Platform) => Object.defineProperty(process, 'platform', { value: name })
afterEach(() => void runOn(platform))

const { mediaPermissionsGet, mediaMicrophoneRequest, mediaOpenPrivacySettings } = mediaRequests

test('only macOS keeps an application from listening', async () => {
  runOn('linux')
  expect(await ask(mediaPermissionsGet)).toEqual({ screen: 'granted', microphone: 'granted' })
  expect(await ask(mediaMicrophoneRequest)).toBe('granted')
  await ask(mediaOpenPrivacySettings, { which: 'screen' })
  expect(runCommand).not.toHaveBeenCalled()
})

// Only a known refusal is final. A status that nobody knows is treated as undecided, so the user
// is asked.
test.each([
  { known: 'denied', answer: false, status: 'denied', asks: 0 },
  { known: 'not-determined', answer: true, status: 'granted', asks: 1 },
  { known: 'something new', answer: false, status: 'denied', asks: 1 },
])(
  'on macOS, a microphone that is "$known" is asked for $asks times',
  async ({ known, answer, status, asks }) => {
    runOn('darwin')
    runCommand.mockResolvedValue({ code: 0, output: known })
    const askForMicrophone = vi.fn(async () => answer)
    const window = Object.assign(testWindow(), { askForMicrophone })
    expect(await ask(mediaMicrophoneRequest, undefined, window)).toBe(status)
    expect(askForMicrophone).toHaveBeenCalledTimes(asks)
  },
)
