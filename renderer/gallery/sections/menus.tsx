/*
 * Shows a working status menu in a popover, and beside it menus that are laid out open so their
 * rows can be seen without a click. Section builds the status rows once per render and places them
 * in both the popover and the first open menu. Both copies use the same chosen state, so ticking a
 * status in one ticks it in the other. The workspace menu and the empty search menu are fixed
 * markup.
 */
import { Briefcase, Building2, Check, ChevronDown, FileText, Plus, Search, Settings } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../foundation/components/Button'
import { Popover } from '../../foundation/components/Popover'
import { StatusMark } from '../../foundation/components/StatusMark'

export const title = 'Menus'
export const order = 3

/**
 * Each entry holds the name, the mark category and the count. The const assertion keeps them as
 * tuples with literal types, so the category stays usable for StatusMark after destructuring.
 * Names double as React keys and as the values stored in chosen, so they must be unique.
 */
const STATUSES = [
  ['To Do', 'todo', 17],
  ['In Progress', 'in_progress', 9],
  ['Waiting on bank', 'other', 1],
  ['Done', 'done', 109],
] as const

export function Section() {
  const [open, setOpen] = useState(false)
  // Holds status names in the order they were ticked, not in the order of STATUSES.
  const [chosen, setChosen] = useState<string[]>(['In Progress'])
  // A click toggles one name by building a new array. From ['In Progress'], clicking Done gives
  // ['In Progress', 'Done'], and clicking In Progress then leaves ['Done']. Nothing here touches
  // open, so choosing a row doesn't by itself close the popover and several can be ticked in a
  // row.
  const rows = STATUSES.map(([name, category, count]) => {
    const ticked = chosen.includes(name)
    return (
      <button
        key={name}
        type="button"
        role="menuitemcheckbox"
        aria-checked={ticked}
        className="qm-menu-row"
        onClick={() => setChosen(ticked ? chosen.filter(other => other !== name) : [...chosen, name])}
      >
        <span className="qm-check" />
        <StatusMark category={category}>{name}</StatusMark>
        <span className="push number muted">{count}</span>
      </button>
    )
  })
  // The trigger shows the number of chosen statuses; the fallback to an empty string is there
  // because a bare 0 would be rendered as text. Open state is owned here and handed to Popover
  // with its setter, so the trigger and the popover can both change it.
  return (
    <>
      <div className="gallery__line">
        <Popover
          open={open}
          setOpen={setOpen}
          role="menu"
          trigger={
            <Button aria-haspopup="menu" aria-expanded={open} onClick={() => setOpen(!open)}>
              Status {chosen.length || ''} <ChevronDown />
            </Button>
          }
        >
          <p className="qm-menu-title">Status</p>
          {rows}
        </Popover>
        <span className="muted">Opens with the keyboard too; Escape and a press outside close it.</span>
      </div>
      <div className="gallery__columns">
        <div className="qm-popover" role="menu">
          <p className="qm-menu-title">Status</p>
          {rows}
          <hr className="qm-menu-rule" />
          <button type="button" role="menuitem" className="qm-menu-row">
            Clear statuses
          </button>
        </div>
        <div className="qm-popover qm-select__menu gallery__still">
          <div className="qm-select__option-row qm-select__option-row--active">
            <button type="button" className="qm-select__option qm-select__option--active">
              <Check size={14} className="qm-select__option-check" />
              <Building2 size={15} />
              <span className="qm-select__option-label cut">Northgate Payments</span>
            </button>
            <button type="button" className="qm-select__option-action" aria-label="Manage Northgate Payments">
              <Settings size={14} />
            </button>
          </div>
          <div className="qm-select__option-row">
            <button type="button" className="qm-select__option">
              <span className="qm-select__option-check" />
              <Briefcase size={15} />
              <span className="qm-select__option-label cut">Harbour & Sons Freight Forwarding</span>
            </button>
          </div>
          <hr className="qm-menu-rule" />
          <button type="button" className="qm-select__footer-action" disabled>
            <FileText size={15} />
            Select docs space
          </button>
          <hr className="qm-menu-rule" />
          <button type="button" className="qm-select__footer-action">
            <Plus size={15} />
            New workspace
          </button>
        </div>
        <div className="qm-popover qm-select__menu qm-searchable-select__menu gallery__still">
          <div className="qm-searchable-select__search">
            <Search size={14} />
            <input placeholder="Search…" aria-label="Search…" />
          </div>
          <p className="qm-menu-note">No matches</p>
        </div>
      </div>
    </>
  )
}
