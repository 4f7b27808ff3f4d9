/*
 * Draws the board's heading, a select for changing boards, and a short message about what was just
 * done. The chosen board is held by the parent, which hears of a change through onSelectBoard.
 */
import { CircleCheck } from 'lucide-react'
import type { Board } from '../../../shared/jira/jiraProjects'
import { News } from '../../foundation/components/News'
import { Select } from '../../foundation/controls/select/Select'

interface BoardPanelHeaderProps {
  boards: readonly Board[]
  /**
   * Must be the id of one of the boards to match an option, since the options use board ids as
   * values.
   */
  selectedBoardId: string | undefined
  /** What has just been done. It stands in the header, where it moves no card. */
  news?: string
  onSelectBoard: (boardId: string) => void
}

export function BoardPanelHeader({ boards, selectedBoardId, news, onSelectBoard }: BoardPanelHeaderProps) {
  // Without boards the select is left out. News is drawn either way, and only the paragraph inside
  // it comes and goes with the text.
  return (
    <div className="board-header">
      <h2 className="qm-heading__title">Workflow status</h2>
      {boards.length > 0 && (
        <Select
          variant="inline"
          ariaLabel="Board"
          placeholder="Select board"
          value={selectedBoardId}
          options={boards.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={onSelectBoard}
        />
      )}
      <News>
        {news && (
          <p className="board-header__news">
            <CircleCheck size={14} />
            <span className="cut">{news}</span>
          </p>
        )}
      </News>
    </div>
  )
}
