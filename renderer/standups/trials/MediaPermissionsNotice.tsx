/*
 * Reads the recording permissions and shows one label for the screen and one for the microphone,
 * with a button or a warning for what isn't granted. Both buttons run through thenLookAgain, which
 * reads the permissions anew once the request has settled.
 */
import { useState } from 'react'
import type { MediaPermissionStatus } from '../../../shared/standups/media'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { useNewestReply } from '../../foundation/useNewestReply'

/** Shows whether the system permits recording. Shows nothing where the system doesn't tell. */
export function MediaPermissionsNotice() {
  // Serves as the key of the request below: going from 0 to 1 asks the system again.
  const [asked, setAsked] = useState(0)
  const permissions = useNewestReply(asked, () => window.quartzMill.getMediaPermissions(), { keepLast: true })
  if (!permissions) return null
  const { screen, microphone } = permissions
  // A failed request is swallowed, so the permissions are read again whether it succeeded or not.
  const thenLookAgain = (request: Promise<unknown>) =>
    void request.catch(() => {}).then(() => setAsked(count => count + 1))
  return (
    <>
      <div className="speech-trial__permissions">
        <Permission name="Screen recording" status={screen} />
        <Permission name="Microphone" status={microphone} />
        {microphone !== 'granted' && (
          <Button small onClick={() => thenLookAgain(window.quartzMill.requestMicrophonePermission())}>
            Enable microphone
          </Button>
        )}
      </div>
      {screen !== 'granted' && (
        <Banner
          boxed
          tone="warn"
          actions={
            <Button small onClick={() => thenLookAgain(window.quartzMill.openMediaPrivacySettings('screen'))}>
              Open System Settings
            </Button>
          }
        >
          Grant <strong>Screen Recording</strong> to capture system audio (Zoom/Meet/Teams). You may need to
          restart QuartzMill after granting.
        </Banner>
      )}
    </>
  )
}

function Permission({ name, status }: { name: string; status: MediaPermissionStatus }) {
  // Any status but "granted" gets the warning tone. With a text as its pattern, replace changes
  // just the first hyphen.
  return (
    <span className="qm-pill" data-tone={status === 'granted' ? 'none' : 'warn'}>
      {name}: {status.replace('-', ' ')}
    </span>
  )
}
