/*
 * Shows CommitDiffPanel for one sample commit, with buttons that swap the list of files it is
 * given. The files state drives both the pressed button and the panel, while the theme id comes
 * from useShownTheme and the panel's callbacks do nothing.
 */
import { useState } from 'react'
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import { Button } from '../../foundation/components/Button'
import { manyFiles, sampleCommit, sampleDiff } from '../sampleCommits'
import { sampleTickets } from '../sampleWork'
import { useShownTheme } from '../useShownTheme'

export const title = 'Commit'
export const order = 210

/**
 * Built once at load, because the buttons compare arrays by identity: a manyFiles(100) or [] made
 * during render would never equal the stored state, so no button would look pressed.
 */
const choices = { 'A fix': sampleDiff, '100 files': manyFiles(100), 'No diff': [] }

export function Section() {
  const [files, setFiles] = useState(sampleDiff)
  const themeId = useShownTheme()
  return (
    <>
      <div className="gallery__line">
        {Object.entries(choices).map(([name, choice]) => (
          <Button key={name} small aria-pressed={files === choice} onClick={() => setFiles(choice)}>
            {name}
          </Button>
        ))}
      </div>
      <div className="gallery__view">
        <CommitDiffPanel
          commit={sampleCommit}
          diffState="idle"
          files={files}
          repoLabel="northgate/payments/ledger"
          linkedTickets={sampleTickets().slice(0, 2)}
          themeId={themeId}
          onAskAgent={() => {}}
          onOpenTicket={() => {}}
        />
      </div>
    </>
  )
}
