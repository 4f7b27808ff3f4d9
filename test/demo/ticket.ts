/** A ticket as the demo tells it. Times, histories and ids follow from this, relative to the present. */
export interface Ticket {
  key: string
  title: string
  type?: 'Story' | 'Bug' | 'Task'
  by: string
  for?: string
  priority?: 'Highest' | 'High' | 'Medium' | 'Low' | 'Lowest'
  labels?: string[]
  points?: number
  /** 0 is the active sprint, -1 the one before, 1 the next. */
  sprint?: number
  /** The first one of the project's workflow when absent. */
  status?: string
  /** Days since it last moved, where that doesn't follow from its sprint. */
  moved?: number
  /** The review sent it back once. */
  returned?: boolean
  text: string
  /** Who said what, in order. */
  comments?: [author: string, text: string][]
}

export interface Page {
  title: string
  space: string
  under?: string
  by: string
  /** Days since the last edit. */
  edited: number
  versions?: number
  text: string
}
