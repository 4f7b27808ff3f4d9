/*
 * Shows the assistant's side panel and the brainstorm view over the sample conversation. Both take
 * their connected state from Section, so the button at the top switches them together, and
 * connecting in either one turns it back on for both. Messages sent here are answered by
 * talkBridge, which is installed when the module loads.
 */
import { type CSSProperties, useEffect, useState } from 'react'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import { BrainstormView } from '../../assistant/brainstorm/BrainstormView'
import { talkOf } from '../../assistant/chat/Talk'
import { AgentRailPanel } from '../../assistant/rail/AgentRailPanel'
import { Button } from '../../foundation/components/Button'
import { sampleSessions, talkBridge } from '../sampleTalk'
import { sampleSprints, sampleTickets } from '../sampleWork'

export const title = 'Assistant'
export const order = 211

Object.assign(window, { quartzMill: { ...window.quartzMill, ...talkBridge } })

/**
 * Created once, outside the component, so renders and remounts keep using the same object. The
 * name is the workspaceId that the panel gets.
 */
const talk = talkOf('gallery')
const nothing = () => {}

export function Section() {
  const [connected, setConnected] = useState(true)
  // Saved settings are merged into this state and go no further, so a remount brings the defaults
  // back.
  const [preferences, setPreferences] = useState(defaultPreferences)
  // 'refunds' is the id of the active sample session. The request is cleared as soon as the view
  // reports it taken.
  const [openRequest, setOpenRequest] = useState<{ sessionId: string } | undefined>({ sessionId: 'refunds' })
  // 'workspace' is one of the two turn keys that tell() sends under. What listen returns goes to
  // React as the effect's cleanup, and the empty list keeps it to one subscription per mount.
  useEffect(() => talk.listen('workspace'), [])
  return (
    <>
      <div className="gallery__line">
        <Button small aria-pressed={!connected} onClick={() => setConnected(!connected)}>
          Without a gateway
        </Button>
      </div>
      <div
        className="gallery__view gallery__rail-sample"
        style={{ '--agent-rail-width': '332px' } as CSSProperties}
      >
        <AgentRailPanel
          workspaceId="gallery"
          talk={talk}
          openRouterConnected={connected}
          jiraConnected
          preferences={preferences}
          sprints={sampleSprints}
          suggestionTicketKeys={['PAY-1482']}
          onTakeAskRequest={nothing}
          onSaveSettings={change => setPreferences({ ...preferences, ...change })}
          onConnectOpenRouter={() => setConnected(true)}
          onClose={nothing}
        />
      </div>
      <div className="gallery__view">
        <BrainstormView
          sessions={sampleSessions}
          openRequest={openRequest}
          openRouterConnected={connected}
          gitlabProjects={[]}
          jiraProjects={[]}
          tickets={sampleTickets()}
          onTakeOpenRequest={() => setOpenRequest(undefined)}
          onRefreshSessions={async () => {}}
          onSessionActiveChange={nothing}
          onTicketCreated={nothing}
          onConnectOpenRouter={() => setConnected(true)}
        />
      </div>
    </>
  )
}
