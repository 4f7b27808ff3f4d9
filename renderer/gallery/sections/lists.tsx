/*
 * Shows the same three tickets as rows and as cards, next to a readout strip and a table of
 * services. Everything is fixed data mapped to markup during render: there is no state, and the
 * buttons have no click handlers. The selected look therefore comes from a position in the list
 * and not from a choice the user makes.
 */
import { MessageSquare } from 'lucide-react'
import { Avatar } from '../../foundation/components/Avatar'
import { Button } from '../../foundation/components/Button'
import { Heading } from '../../foundation/components/Heading'
import { PriorityMark } from '../../foundation/components/PriorityMark'
import { StatusMark } from '../../foundation/components/StatusMark'

export const title = 'Lists'
export const order = 6

/**
 * The const assertion keeps status and priority as literal types instead of string, so the
 * comparison with 'To Do' is checked by the compiler and priority can go straight to PriorityMark.
 * Order matters too: the row at index 1, PAY-1476, and the card at index 0, PAY-1482, are drawn as
 * selected. Keys must stay unique, since they serve as React keys in both lists.
 */
const TICKETS = [
  {
    key: 'PAY-1482',
    name: 'Refund webhook is retried after a 409 and credits the customer twice',
    status: 'In Review',
    priority: 'highest',
  },
  {
    key: 'PAY-1476',
    name: 'Settlement report drops the last row when a batch ends on a bank holiday',
    status: 'In Progress',
    priority: 'high',
  },
  {
    key: 'PAY-1461',
    name: 'SEPA instant: handle the 10-second rejection window',
    status: 'To Do',
    priority: 'medium',
  },
] as const

export function Section() {
  // In the table the tone decides more than the pill's colour hook. A tone of 'none' also turns
  // the row's button into a primary 'Connect', while 'ok' and 'warn' both give a plain
  // 'Disconnect'. So Deepgram offers to connect, and GitLab, though marked with a warning, still
  // offers to disconnect. The service name is the React key of its row and must not repeat.
  return (
    <>
      <div className="panels gallery__frame">
        <section className="panel">
          <header className="panel__head">
            <Heading line level={3} label="Movement" title="3 recent" />
            <Button small look="ghost" className="push">
              Open
            </Button>
          </header>
          <ul>
            {TICKETS.map(({ key, name, status }, index) => (
              <li key={key}>
                <button type="button" className={index === 1 ? 'qm-row qm-row--selected' : 'qm-row'}>
                  <span className="key">{key}</span>
                  <span className="cut">{name}</span>
                  <StatusMark category={status === 'To Do' ? 'todo' : 'in_progress'} className="push">
                    {status}
                  </StatusMark>
                </button>
              </li>
            ))}
          </ul>
        </section>
        <div className="qm-readouts">
          {[
            ['Tasks', '38'],
            ['Points', '94'],
            ['Sprints', '6'],
          ].map(([label, value]) => (
            <div key={label} className="qm-readout">
              <p className="qm-readout__label">{label}</p>
              <p className="qm-readout__value">{value}</p>
              <p className="qm-readout__note">in the active space</p>
            </div>
          ))}
        </div>
      </div>
      <div className="gallery__columns">
        {TICKETS.map(({ key, name, priority }, index) => (
          <button
            key={key}
            type="button"
            className={`qm-card qm-card--interactive gallery__card${index === 0 ? ' qm-card--selected' : ''}`}
          >
            <span className="gallery__line">
              <span className="key">{key}</span>
              <PriorityMark priority={priority} className="push">
                {priority}
              </PriorityMark>
            </span>
            <span>{name}</span>
            <span className="gallery__line muted small">
              <Avatar name="Ines Carvalho" /> Ines Carvalho
              <MessageSquare size={13} className="push" /> 14
            </span>
          </button>
        ))}
      </div>
      <table className="qm-table">
        <thead>
          <tr>
            <th scope="col">Service</th>
            <th scope="col">Account</th>
            <th scope="col">Status</th>
            <th scope="col" className="number">
              Action
            </th>
          </tr>
        </thead>
        <tbody>
          {[
            ['Jira', 'northgate.atlassian.net', 'ok', 'Healthy'],
            ['GitLab', 'ines.carvalho', 'warn', 'Legacy local'],
            ['Deepgram', 'Deepgram', 'none', 'Not connected'],
          ].map(([service, account, tone, state]) => (
            <tr key={service}>
              <th scope="row">{service}</th>
              <td>{account}</td>
              <td>
                <span className="qm-pill" data-tone={tone}>
                  {state}
                </span>
              </td>
              <td className="number">
                <Button small look={tone === 'none' ? 'primary' : undefined}>
                  {tone === 'none' ? 'Connect' : 'Disconnect'}
                </Button>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </>
  )
}
