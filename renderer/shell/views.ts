/*
 * Describes the shell's views as plain data: one entry for each, with its id, its texts and its
 * icon. The list's order is meaningful, and the id type ties entries to a closed set of names.
 */
import {
  ChartColumn,
  CodeXml,
  FileText,
  LayoutDashboard,
  Lightbulb,
  ListOrdered,
  type LucideIcon,
  Presentation,
  SquareKanban,
} from 'lucide-react'

export interface View {
  id: ViewId
  /**
   * Also the name by which the tests of the shell find the navigation buttons, for example
   * "Backlog", so a new wording has to be carried over there.
   */
  label: string
  subtitle: string
  /** What the command palette says of it. */
  command: string
  /**
   * The component itself, not a drawn element, so whoever shows the view decides on size and other
   * props.
   */
  icon: LucideIcon
}

/**
 * The compiler rejects an entry in viewItems whose id isn't listed here, but doesn't notice an id
 * that has no entry.
 */
export type ViewId =
  'dashboard' | 'board' | 'backlog' | 'docs' | 'code' | 'analytics' | 'standup' | 'brainstorm'

/** Every view, in the order of the navigation. The shell offers those that have a host. */
export const viewItems: readonly View[] = [
  {
    id: 'dashboard',
    label: 'Dashboard',
    subtitle: 'One overview for assigned work, recent movement, sprint context, risks, and proposals.',
    command: 'Open work overview',
    icon: LayoutDashboard,
  },
  {
    id: 'board',
    label: 'Board',
    subtitle: 'Tasks grouped by workflow status.',
    command: 'Open workflow board',
    icon: SquareKanban,
  },
  {
    id: 'backlog',
    label: 'Backlog',
    subtitle: 'Sprint queues, unscheduled work, and sprint reporting for the active Jira space.',
    command: 'Open backlog and sprint report',
    icon: ListOrdered,
  },
  {
    id: 'docs',
    label: 'Docs',
    subtitle: 'Search synced Confluence pages and preview them inline.',
    command: 'Open Confluence docs',
    icon: FileText,
  },
  {
    id: 'code',
    label: 'Code',
    subtitle: 'Manage repositories, inspect commits, and browse files from synced GitLab projects.',
    command: 'Open repositories, commits, and files',
    icon: CodeXml,
  },
  {
    id: 'analytics',
    label: 'Analytics',
    subtitle: 'Statistical data across your organization',
    command: 'Open team analytics',
    icon: ChartColumn,
  },
  {
    id: 'standup',
    label: 'Standup',
    subtitle: "Run your team's daily standup and review attendance history.",
    command: 'Open standup runner',
    icon: Presentation,
  },
  {
    id: 'brainstorm',
    label: 'Brainstorm',
    subtitle: 'Work with the assistant to research and spec out new Jira tickets.',
    command: 'Open brainstorm sessions',
    icon: Lightbulb,
  },
]
