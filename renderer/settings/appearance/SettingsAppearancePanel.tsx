/*
 * Wraps the visual picker with local copies of the icon, the theme and the app icon, and the
 * picker is drawn from these copies. Each handler sets its copy first and then reports the choice
 * to the parent, which passes the values in as props.
 */
import type { AppIconId } from '../../../shared/workspaces/preferences'
import type { ThemeId } from '../../../shared/workspaces/themes'
import type { WorkspaceSummary } from '../../../shared/workspaces/workspaces'
import { WorkspaceVisualPicker } from '../../foundation/components/WorkspaceVisualPicker'
import { useStateOf } from '../../foundation/useStateOf'

interface SettingsAppearancePanelProps {
  activeWorkspace: WorkspaceSummary
  workspaceTheme: ThemeId
  appIcon: AppIconId
  onIconChange: (icon?: string) => void
  onThemeChange: (theme: ThemeId) => void
  onAppIconChange: (appIcon: AppIconId) => void
}

/** Shows each choice at once, without waiting until it is saved. */
export function SettingsAppearancePanel({
  activeWorkspace: { id, icon },
  workspaceTheme,
  appIcon,
  onIconChange,
  onThemeChange,
  onAppIconChange,
}: SettingsAppearancePanelProps) {
  // The first argument changes with the workspace as well as with the icon, so two workspaces with
  // the same icon still differ here. The app icon below goes without the id.
  const [shownIcon, showIcon] = useStateOf(`${id} ${icon}`, icon)
  const [shownTheme, showTheme] = useStateOf(`${id} ${workspaceTheme}`, workspaceTheme)
  const [shownAppIcon, showAppIcon] = useStateOf(appIcon, appIcon)
  return (
    <div className="settings-block settings-appearance">
      <WorkspaceVisualPicker
        icon={shownIcon}
        theme={shownTheme}
        appIcon={shownAppIcon}
        onIconChange={chosen => {
          showIcon(chosen)
          onIconChange(chosen)
        }}
        onThemeChange={chosen => {
          showTheme(chosen)
          // This sets `data-theme` on the root element, so styles that depend on it change in the
          // whole window, not just in the picker, before the parent hears of the choice.
          document.documentElement.dataset.theme = chosen
          onThemeChange(chosen)
        }}
        onAppIconChange={chosen => {
          showAppIcon(chosen)
          onAppIconChange(chosen)
        }}
      />
    </div>
  )
}
