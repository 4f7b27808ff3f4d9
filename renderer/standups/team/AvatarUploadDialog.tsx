/*
 * Shows a member's current picture and takes a new one, either from the file input or by a drop on
 * the label around it. Both ways end in `upload`, which checks the type, hands the file to
 * `onUpload` and closes the dialog once that has worked. A failure stays visible in the banner, so
 * another file can be tried.
 */
import { ImageUp } from 'lucide-react'
import { type DragEvent, useState } from 'react'
import { Avatar } from '../../foundation/components/Avatar'
import { Banner } from '../../foundation/components/Banner'
import { Dialog } from '../../foundation/components/Dialog'
import { Spinner } from '../../foundation/components/Spinner'
import { useAttempt } from '../../foundation/useAttempt'
import { ACCEPTED_AVATARS, type AvatarFile, isSupportedAvatarFile } from './avatarFiles'

interface AvatarUploadDialogProps {
  avatarUrl?: string
  displayName: string
  onClose: () => void
  onUpload: (file: AvatarFile) => Promise<void>
}

export function AvatarUploadDialog({ avatarUrl, displayName, onClose, onUpload }: AvatarUploadDialogProps) {
  const [dragging, setDragging] = useState(false)
  const { running: uploading, failure, attempt } = useAttempt()

  async function upload(file: File | undefined) {
    // A drop isn't stopped by the disabled input, so a second file is turned away here while one
    // is being uploaded. A drop without files, such as dragged text, gives undefined.
    if (!file || uploading) return
    const stored = await attempt(() => {
      // The input's `accept` doesn't apply to dropped files. Throwing inside `attempt` sends a
      // wrong type down the same path as a failed upload.
      if (!isSupportedAvatarFile(file)) throw new Error('Choose a PNG, JPEG, WebP, or GIF avatar.')
      return onUpload(file)
    }, 'Unable to upload avatar.')
    if (stored) onClose()
  }
  // Browsers allow a drop only where dragover's default is prevented, and would otherwise open the
  // dropped file themselves.
  const hold = (isHeld: boolean) => (event: DragEvent) => {
    event.preventDefault()
    setDragging(isHeld)
  }

  return (
    <Dialog
      label="Avatar"
      title={displayName}
      className="avatar-upload"
      closeLabel="Close avatar dialog"
      onClose={onClose}
    >
      {failure && <Banner tone="bad">{failure}</Banner>}
      <div className="qm-dialog__body">
        <Avatar name={displayName} url={avatarUrl} />
        <label
          className="avatar-upload__zone"
          data-dragging={dragging || undefined}
          onDragOver={hold(true)}
          onDragLeave={hold(false)}
          onDrop={event => {
            hold(false)(event)
            void upload(event.dataTransfer.files[0])
          }}
        >
          <input
            type="file"
            className="unseen"
            accept={ACCEPTED_AVATARS}
            disabled={uploading}
            onChange={event => {
              // The file is taken out first, because clearing the value below also empties the
              // input's file list.
              const [file] = event.target.files ?? []
              // Without this, picking the same file again would be no change, and it wouldn't be uploaded again.
              event.target.value = ''
              void upload(file)
            }}
          />
          {uploading ? <Spinner /> : <ImageUp />}
          <strong>{uploading ? 'Uploading...' : 'Upload or drop image'}</strong>
          <span className="muted small">PNG, JPEG, WebP, or animated GIF</span>
        </label>
      </div>
    </Dialog>
  )
}
