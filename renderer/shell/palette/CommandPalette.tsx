/*
 * Draws a modal search box over the page and keeps the query and the highlighted place. Each
 * change of the query or the sources gives one flat list of results, which is then grouped for
 * display while every row keeps its index in the flat list. Keys and mouse both work on that
 * index, and the input names the highlighted row for assistive technology. A chosen result is
 * handed to the caller: the palette neither runs it nor closes itself afterwards.
 */
import './commandPalette.css'
import { FileText, type LucideIcon, RefreshCw, Search, Sparkles } from 'lucide-react'
import { useId, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { DocSearchResult } from '../../../shared/confluence/confluence'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { StatusMark } from '../../foundation/components/StatusMark'
import { joinClassNames } from '../../foundation/joinClassNames'
import { useFocusTrap } from '../../foundation/layers/useFocusTrap'
import { useFocusWhileOpen } from '../../foundation/layers/useFocusWhileOpen'
import { useFoundDocs } from '../../work/docs/useFoundDocs'
import type { CommandResult } from './commandResults'
import { groupCommandResults } from './groupCommandResults'
import { type CommandSources, searchCommandResults } from './searchCommandResults'
import { usePaletteKeys } from './usePaletteKeys'

interface CommandPaletteProps extends CommandSources {
  /** The Confluence space that is searched. */
  activeSpaceId?: string
  /**
   * Called on Escape only. Choosing a result does not call it, so the caller has to close the
   * palette after a choice if it wants that.
   */
  onClose: () => void
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>
  onSelect: (result: CommandResult) => void
}

/** Views bring icons of their own, and tickets show their status. */
const icons: Partial<Record<CommandResult['kind'], LucideIcon>> = {
  doc: FileText,
  action: RefreshCw,
  ask: Sparkles,
}

/** One search box over all that can be opened or started. It is there while it is rendered. */
export function CommandPalette({
  activeSpaceId,
  onClose,
  onSearchDocs,
  onSelect,
  ...sources
}: CommandPaletteProps) {
  // Taken apart because the rest object is a new one at each render. As a dependency of the memo
  // below it would cause a new search every time, even when only the highlight moves.
  const { actions, docs, documentsById, tickets, workspaceTickets, views } = sources
  const [query, setQuery] = useState('')
  const foundDocs = useFoundDocs(query, activeSpaceId, onSearchDocs)
  const results = useMemo(
    () =>
      searchCommandResults({
        query,
        foundDocs,
        actions,
        docs,
        documentsById,
        tickets,
        workspaceTickets,
        views,
      }),
    [query, foundDocs, actions, docs, documentsById, tickets, workspaceTickets, views],
  )
  const [activeIndex, setActiveIndex] = useActiveIndex(query, results.length)

  const box = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const listId = useId()
  // The rows, the input's aria-activedescendant and the scrolling below must all build the same
  // id; otherwise the highlight is neither announced nor kept in view.
  const resultId = (index: number) => `${listId}-${index}`
  useFocusWhileOpen(box)
  useFocusTrap(box)
  // Runs before the browser paints, so the highlighted row is not first seen outside the visible
  // part. With "nearest", a row that is already in view causes no scrolling.
  useLayoutEffect(() => {
    document.getElementById(`${listId}-${activeIndex}`)?.scrollIntoView({ block: 'nearest' })
  }, [listId, activeIndex])

  usePaletteKeys({
    onClose,
    // With an empty list there is no active result, and Enter does nothing.
    onChoose() {
      const active = results[activeIndex]
      if (active) onSelect(active)
    },
    // The focus goes back to the input, since aria-activedescendant counts only on the focused
    // element. Adding the length keeps the remainder from going negative: with 6 results, up from
    // 0 gives (0 - 1 + 6) % 6 = 5, and down from 5 gives 6 % 6 = 0. The check for an empty list
    // avoids a remainder by zero, which would be NaN.
    onMove(step) {
      field.current?.focus()
      if (results.length > 0) setActiveIndex((activeIndex + step + results.length) % results.length)
    },
  })

  return createPortal(
    <div className="qm-backdrop command-palette__backdrop">
      <div ref={box} className="command-palette" role="dialog" aria-modal="true" aria-label="Command palette">
        <div className="command-palette__search">
          <Search />
          <input
            ref={field}
            // biome-ignore lint/a11y/noAutofocus: one opens the palette to type
            autoFocus
            role="combobox"
            aria-label="Search tasks, docs, views"
            aria-expanded
            aria-autocomplete="list"
            aria-controls={listId}
            aria-activedescendant={results.length > 0 ? resultId(activeIndex) : undefined}
            placeholder="Search tasks, docs, views"
            autoComplete="off"
            spellCheck={false}
            value={query}
            onChange={event => setQuery(event.target.value)}
          />
        </div>
        <div id={listId} role="listbox" aria-label="Results" className="command-palette__results qm-scroll">
          {groupCommandResults(results).map(({ label, items }) => (
            // biome-ignore lint/a11y/useSemanticElements: a list box holds groups, not field sets
            <div key={label} role="group" aria-label={label}>
              <p className="qm-menu-title">{label}</p>
              {items.map(({ result, index }) => (
                <ResultRow
                  key={`${result.kind} ${result.id}`}
                  id={resultId(index)}
                  result={result}
                  active={index === activeIndex}
                  onPoint={() => setActiveIndex(index)}
                  onSelect={onSelect}
                />
              ))}
            </div>
          ))}
          {results.length === 0 && <EmptyState>No matches</EmptyState>}
        </div>
        <SpokenNews text={results.length === 0 ? 'No matches' : undefined} />
      </div>
    </div>,
    document.body,
  )
}

/** The highlighted result's place in the list. Each new list begins with the first one. */
function useActiveIndex(query: string, count: number) {
  // Names the list by its length and query, such as "2 jira". Results that change while both stay
  // equal count as the same list, and the highlight keeps its place.
  const list = `${count} ${query}`
  const [active, setActive] = useState({ list, index: 0 })
  // Worked out during the render rather than reset in an effect, so no render uses an index meant
  // for another list. If 4 was stored for "6 ref" and the list is now "2 refu", this gives 0.
  const index = active.list === list ? active.index : 0
  return [index, (next: number) => setActive({ list, index: next })] as const
}

interface ResultRowProps {
  /**
   * Has to come from the palette's own id scheme, because the input refers to the row by it.
   */
  id: string
  result: CommandResult
  active: boolean
  onPoint: () => void
  onSelect: (result: CommandResult) => void
}

function ResultRow({ id, result, active, onPoint, onSelect }: ResultRowProps) {
  // A result's own icon wins over the one for its kind. Tickets have neither and show their status
  // mark instead. The key is cut off the title to be styled apart: "QM-12 Refund" leaves "
  // Refund", whose leading space keeps the two separated.
  const { ticketKey, title, status, icon: Icon = icons[result.kind] } = result
  return (
    <button
      type="button"
      id={id}
      role="option"
      aria-selected={active}
      tabIndex={-1}
      className={joinClassNames('command-palette__result', active && 'command-palette__result--active')}
      onClick={() => onSelect(result)}
      // Not on entering: a list that scrolls under a resting mouse would take the highlight from the keys.
      onMouseMove={() => {
        // A mouse moving within the highlighted row would otherwise set the state again at each
        // event.
        if (!active) onPoint()
      }}
    >
      {status && <StatusMark category={status} />}
      {Icon && <Icon />}
      <span className="cut">
        {ticketKey && <span className="key">{ticketKey}</span>}
        {ticketKey ? title.slice(ticketKey.length) : title}
      </span>
      <span className="command-palette__subtitle cut">{result.subtitle}</span>
    </button>
  )
}
