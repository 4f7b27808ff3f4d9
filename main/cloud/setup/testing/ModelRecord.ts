/** What a record holds, or undefined where there is no record. */
type Value = string | undefined

interface Side {
  /** What is shown there. */
  value: Value
  /** What the cloud last confirmed. */
  base: Value
  revision: number
  /** What is to be sent, or was refused and waits for a decision. */
  waiting?: { value: Value; expected: number; isAsked?: boolean; answer?: number; passed?: number }
}

/** What becomes of a push: it may be lost on its way, or its answer. */
export type Fate = 'arrives' | 'lost' | 'unanswered'

/** A preference that was never chosen, or chosen no more. */
export const NOTHING = 'nothing'
const UNKNOWN = 'unknown'

interface Beginning {
  isPreference?: boolean
  value?: string
  revision: number
}

/** One record as the cloud and two computers have it, and what each step of a sync makes of it. */
export class ModelRecord {
  readonly sides: [Side, Side]
  /** Every value that the cloud had, with the computer that sent it. */
  readonly history: { value: Value; from?: number }[]

  private readonly isPreference: boolean

  /** Both computers have seen all `revision` revisions. */
  constructor({ isPreference = false, value, revision }: Beginning) {
    this.isPreference = isPreference
    this.history = Array.from({ length: revision }, () => ({ value }))
    const base = revision ? value : undefined
    this.sides = [
      { value, base, revision },
      { value, base, revision },
    ]
  }

  pull(computer: number, cursor: number, echoes: boolean): void {
    const side = this.sides[computer]!
    for (let revision = Math.max(cursor, side.revision) + 1; revision <= this.history.length; revision++) {
      const { value, from } = this.history[revision - 1]!
      const { waiting } = side
      const isTold = echoes || from !== computer
      if (!isTold || (waiting && !waiting.isAsked && revision <= waiting.expected)) continue
      if (waiting && !waiting.isAsked && revision === waiting.expected + 1 && value === waiting.value) {
        Object.assign(side, { base: value, revision, waiting: undefined })
        continue
      }
      const isEdited =
        side.base !== undefined &&
        side.value !== undefined &&
        side.value !== side.base &&
        side.value !== value
      if (isEdited && !this.isPreference) {
        if (waiting?.isAsked) waiting.expected = revision
        else if (waiting) waiting.passed = revision
        continue
      }
      if (!isEdited) side.value = value
      Object.assign(side, { base: value, revision, waiting: undefined })
    }
  }

  scan(computer: number): void {
    const side = this.sides[computer]!
    const { value, base, revision } = side
    if (side.waiting || value === base || (base === undefined && value === NOTHING)) return
    side.waiting = { value, expected: revision }
  }

  isSending(computer: number): boolean {
    const { waiting } = this.sides[computer]!
    return waiting !== undefined && !waiting.isAsked
  }

  /** True when the history has to be read again. */
  push(computer: number, fate: Fate): boolean {
    const side = this.sides[computer]!
    const { waiting } = side
    if (!waiting || waiting.isAsked || fate === 'lost') return false
    if (!waiting.answer && waiting.expected === this.history.length)
      waiting.answer = this.history.push({ value: waiting.value, from: computer })
    if (fate === 'unanswered') return false
    const { answer, value, expected, passed = 0 } = waiting
    const revision = this.history.length
    if (answer) Object.assign(side, { base: value, revision: answer, waiting: undefined })
    else if (!this.isPreference) Object.assign(waiting, { isAsked: true, expected: revision })
    else {
      const base = expected === 0 ? value : UNKNOWN
      Object.assign(side, { base, revision: revision - 1, waiting: undefined })
    }
    return answer !== undefined && passed > answer
  }

  keepCloud(computer: number): void {
    const side = this.sides[computer]!
    Object.assign(side, { base: undefined, revision: side.waiting!.expected - 1, waiting: undefined })
  }

  /** Somebody else signs in on the computer. Whoever comes back is asked again. */
  beLeft(computer: number): void {
    const side = this.sides[computer]!
    if (side.waiting?.isAsked) side.waiting = undefined
  }

  keepLocal(computer: number): void {
    this.sides[computer]!.waiting!.isAsked = false
  }
}
