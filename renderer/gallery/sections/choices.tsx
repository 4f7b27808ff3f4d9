/*
 * Shows the select controls, the multiple choice and the tabs, with their values held in Section.
 * Some values feed two controls: the interval drives a normal and an inline select, and the person
 * drives two searchable ones, so a choice in one shows in the other. The remaining entries cover
 * disabled options, an empty list and extra actions in the menu.
 */
import { Bot, ChartBar, FileText, Plus, Settings, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { Field } from '../../foundation/components/Field'
import { StatusMark } from '../../foundation/components/StatusMark'
import { MultiSelect } from '../../foundation/controls/MultiSelect'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { Select } from '../../foundation/controls/select/Select'
import { TabPanel } from '../../foundation/controls/TabPanel'

export const title = 'Choices'
export const order = 4

/**
 * The label is also the value, so the initial state has to repeat one of these texts exactly. One
 * option is disabled, to sit among those that can be chosen.
 */
const INTERVALS = ['Off', 'Every 1 minute', 'Every 5 minutes', 'Every 15 minutes', 'Every hour'].map(
  label => ({ value: label, label, disabled: label === 'Every 1 minute' }),
)
const WORKSPACES = [
  { value: 'northgate', label: 'Northgate Payments', iconId: 'building' },
  { value: 'harbour', label: 'Harbour & Sons Freight Forwarding', iconId: 'briefcase' },
  { value: 'lab', label: 'Lab', iconId: 'flask' },
]
/**
 * Values are the names in lower case with dots for spaces, so 'First Last' becomes 'first.last',
 * while hyphens stay. Two equal names would get the same value.
 */
const PEOPLE = [
  'Ines Carvalho',
  'Tomasz Wrona',
  'Priya Raghunathan',
  'Oluwaseun Adebayo-Fitzgerald',
  'Mette Lindqvist',
  'Jonas Falk',
  'Mei-Ling Tan',
  'Aiko Ferreira',
  'Sam Okonkwo',
  'Lena Vogt',
  'Ravi Menon',
  'Ada Novak',
].map(label => ({ value: label.toLowerCase().replaceAll(' ', '.'), label }))
const REPOSITORIES = ['ledger', 'refund-worker', 'merchant-portal', 'fraud-scoring'].map(label => ({
  value: label,
  label,
}))
/**
 * The const assertion keeps the ids as literals, and the type of the tab state is derived from
 * them. A tab added here is accepted by that state without further changes.
 */
const TABS = [
  { id: 'overview', label: 'Overview', icon: ChartBar },
  { id: 'radar', label: 'Risk Radar', icon: TriangleAlert },
  { id: 'report', label: 'Sprint Report', disabled: true },
] as const

export function Section() {
  // This setter hides the global setInterval inside the component; a timer here would have to be
  // started through window.
  const [interval, setInterval] = useState('Every 5 minutes')
  const [workspace, setWorkspace] = useState('northgate')
  // Undefined stands for nobody chosen, and the two selects then have their own placeholders,
  // 'Unassigned' and 'Model'.
  const [person, setPerson] = useState<string>()
  const [repositories, setRepositories] = useState<string[]>([])
  const [tab, setTab] = useState<(typeof TABS)[number]['id']>('overview')
  return (
    <>
      <div className="gallery__columns">
        <Field label="Jira">
          <Select value={interval} onChange={setInterval} options={INTERVALS} />
        </Field>
        <Field label="Workspace">
          <Select
            value={workspace}
            onChange={setWorkspace}
            options={WORKSPACES}
            optionAction={{
              icon: <Settings size={14} />,
              // Builds the label of the action from its option, as in 'Manage Lab'. The action
              // itself only selects that workspace, as choosing the option does.
              getLabel: ({ label }) => `Manage ${label}`,
              onAction: setWorkspace,
            }}
            footerActions={[
              {
                label: 'Select docs space',
                icon: <FileText size={15} />,
                disabled: true,
                onSelect: () => {},
              },
            ]}
            footerAction={{ label: 'New workspace', icon: <Plus size={15} />, onSelect: () => {} }}
          />
        </Field>
        <Field label="Assignee">
          <SearchableSelect
            value={person}
            onChange={setPerson}
            options={PEOPLE}
            placeholder="Unassigned"
            searchPlaceholder="Search people"
          />
        </Field>
        <Field label="Space">
          <Select onChange={() => {}} options={[]} disabled placeholder="Select a Jira space" />
        </Field>
      </div>
      <div className="gallery__line">
        <Select variant="inline" value={interval} onChange={setInterval} options={INTERVALS} />
        <SearchableSelect
          variant="inline"
          menuPlacement="top"
          value={person}
          onChange={setPerson}
          options={PEOPLE}
          placeholder="Model"
          renderOptionLeading={() => <Bot size={14} />}
        />
        <MultiSelect
          value={repositories}
          onChange={setRepositories}
          options={REPOSITORIES}
          allLabel="All selected repos"
        />
      </div>
      <div>
        <QmTabs tabs={TABS} activeId={tab} onSelect={setTab} ariaLabel="Dashboard view" />
        <TabPanel tabKey={tab}>
          <StatusMark category="in_progress">{TABS.find(({ id }) => id === tab)?.label}</StatusMark>
        </TabPanel>
      </div>
    </>
  )
}
