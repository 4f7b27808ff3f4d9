/*
 * Lays out the navigation of the settings beside the pane of the active tab. Both are drawn from
 * `SETTINGS_TABS`: its entries become the buttons, and the active entry supplies the heading, the
 * subtitle and the content. A click only reports an id through `onSelectTab`; the pane changes
 * once the new `activeTab` arrives as a prop.
 */
import { useLayoutEffect, useRef } from 'react'
import { Heading } from '../foundation/components/Heading'
import { useFocusWhileOpen } from '../foundation/layers/useFocusWhileOpen'
import { enterFromBelow } from '../foundation/motion/enterFromBelow'
import { SETTINGS_TABS, type SettingsTab, type SettingsTabInputs } from './settingsTabs'

interface SettingsSectionsProps {
  activeTab: SettingsTab
  onSelectTab: (tab: SettingsTab) => void
  inputs: SettingsTabInputs
}

export function SettingsSections({ activeTab, onSelectTab, inputs }: SettingsSectionsProps) {
  const body = useRef<HTMLDivElement>(null)
  const pane = useRef<HTMLDivElement>(null)
  // An id without an entry falls back to the first tab. The markup below compares with `tab.id`,
  // not with `activeTab`, so the marked button fits the pane even then.
  const tab = SETTINGS_TABS.find(({ id }) => id === activeTab) ?? SETTINGS_TABS[0]!
  // When a wizard gives way to these sections, the keyboard would otherwise be nowhere.
  useFocusWhileOpen(body)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each tab enters
  useLayoutEffect(() => {
    // The pane is keyed by the tab's id, so the ref already holds the new element here. What the
    // call returns becomes the effect's cleanup.
    if (pane.current) return enterFromBelow(pane.current, 10, 240)
  }, [tab])

  return (
    <div ref={body} className="settings-modal__body" tabIndex={-1}>
      <nav className="settings-modal__nav" aria-label="Settings sections">
        {SETTINGS_TABS.map(({ id, label, icon: Icon }) => (
          <button
            key={id}
            type="button"
            className="qm-nav-item"
            aria-current={id === tab.id ? 'page' : undefined}
            onClick={() => onSelectTab(id)}
          >
            <Icon />
            {label}
          </button>
        ))}
      </nav>
      <div key={tab.id} ref={pane} className="settings-modal__pane qm-scroll">
        <Heading
          level={3}
          label={tab.label}
          title={tab.heading ?? inputs.activeWorkspace.name}
          note={tab.subtitle(<strong>{inputs.activeWorkspace.name}</strong>, inputs)}
        />
        {tab.content(inputs)}
      </div>
    </div>
  )
}
