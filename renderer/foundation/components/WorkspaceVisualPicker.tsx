/*
 * Draws rows of toggle buttons for a workspace's icon, its theme and, where the owner asks for it,
 * the application icon. It keeps no choice of its own: which button is pressed follows from the
 * props, and a click only reports an id through the matching callback. The owner has to pass the
 * new value back in before the mark moves. The ids and names on offer come from the shared
 * catalogues, so an entry added there appears here without a change.
 */
import './workspaceVisualPicker.css'
import { type ReactNode, useId } from 'react'
import type { AppIconId } from '../../../shared/workspaces/preferences'
import { type ThemeId, themeCatalog } from '../../../shared/workspaces/themes'
import { workspaceIconIds } from '../../../shared/workspaces/workspaceIcons'
import { appIconCatalog, appIconImage } from './appIcons'
import { WorkspaceIcon } from './WorkspaceIcon'

interface WorkspaceVisualPickerProps {
  icon?: string
  theme: ThemeId
  /**
   * The app icon section is drawn only when both this and onAppIconChange are given; one alone
   * shows nothing.
   */
  appIcon?: AppIconId
  /** Called without an icon when the workspace is to have none. */
  onIconChange: (icon?: string) => void
  onThemeChange: (theme: ThemeId) => void
  onAppIconChange?: (appIcon: AppIconId) => void
}

/** Chooses the icon and colours by which one tells a workspace from the others at a glance. */
export function WorkspaceVisualPicker({
  icon,
  theme,
  appIcon,
  onIconChange,
  onThemeChange,
  onAppIconChange,
}: WorkspaceVisualPickerProps) {
  // Only the icon can be unset. With icon 'leaf', a click on leaf calls onIconChange(undefined)
  // and a click on zap calls onIconChange('zap'), whereas clicking the pressed theme or app icon
  // reports the same id again.
  return (
    <>
      <Choices title="Icon">
        <div className="visual-picker__icons">
          {workspaceIconIds.map(id => (
            <button
              key={id}
              type="button"
              aria-label={`Icon ${id}`}
              aria-pressed={id === icon}
              className="visual-picker__choice"
              onClick={() => onIconChange(id === icon ? undefined : id)}
            >
              <WorkspaceIcon icon={id} size={18} />
            </button>
          ))}
        </div>
      </Choices>
      <Choices
        title="Theme"
        hint="Each workspace keeps its own theme so switching spaces is obvious at a glance."
      >
        <div className="visual-picker__grid">
          {themeCatalog.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              aria-label={`Use ${name}`}
              aria-pressed={id === theme}
              data-tooltip={name}
              className="visual-picker__choice"
              onClick={() => onThemeChange(id)}
            >
              <span className="visual-picker__theme" data-theme={id} />
            </button>
          ))}
        </div>
      </Choices>
      {appIcon && onAppIconChange && (
        <Choices
          title="App icon"
          hint="Sets the color of the QuartzMill dock icon. Applies across all workspaces."
        >
          <div className="visual-picker__grid">
            {appIconCatalog.map(({ id, label }) => (
              <button
                key={id}
                type="button"
                aria-label={`Use the ${label} app icon`}
                aria-pressed={id === appIcon}
                data-tooltip={label}
                className="visual-picker__choice"
                onClick={() => onAppIconChange(id)}
              >
                <img src={appIconImage(id)} alt="" />
              </button>
            ))}
          </div>
        </Choices>
      )}
    </>
  )
}

/**
 * Frames one group of buttons; the section takes its accessible name from the visible title.
 */
function Choices({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  // Generated for each instance, because several groups stand on a page at once and a fixed id
  // would let aria-labelledby point at another group's title.
  const titleId = useId()
  return (
    <section className="qm-field" aria-labelledby={titleId}>
      <h3 id={titleId} className="qm-field__label">
        {title}
      </h3>
      {hint && <p className="qm-field__note">{hint}</p>}
      {children}
    </section>
  )
}
