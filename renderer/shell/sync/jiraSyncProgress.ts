/*
 * Supplies the wording for the phases of a Jira sync and fills gaps in its progress with starting
 * values, so that a banner can be drawn before the first report.
 */
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'

const PHASE_LABELS: Record<JiraSyncProgress['phase'], string> = {
  projects: 'Projects',
  sprints: 'Boards & sprints',
  statuses: 'Workflow statuses',
  tickets: 'Tasks',
  changelog: 'Status history',
  comments: 'Comments',
  confluence: 'Confluence docs',
  complete: 'Complete',
  cancelled: 'Cancelled',
}

export function formatSyncPhaseLabel(phase: string): string {
  // `hasOwn` keeps inherited names such as "toString" from passing as phases.
  return Object.hasOwn(PHASE_LABELS, phase) ? PHASE_LABELS[phase as JiraSyncProgress['phase']] : 'Preparing'
}

export function initialJiraSyncProgress(): JiraSyncProgress {
  return { phase: 'projects', message: 'Starting sync…', pagesSynced: 0, ticketsSynced: 0, percent: 0 }
}

export function normalizeJiraSyncProgress(record: Partial<JiraSyncProgress> | undefined): JiraSyncProgress {
  // A field that is present but undefined still overwrites its default.
  return { ...initialJiraSyncProgress(), ...record }
}
