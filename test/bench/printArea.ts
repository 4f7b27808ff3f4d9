export interface Row {
  name: string
  /** What QuartzMill took, in milliseconds unless there is a unit. */
  ours: number
  /** What the plainest way of doing the same took. */
  plain?: number
  unit?: string
  /** The most that is wanted: of the ratio where there is one, else of the figure itself. */
  most?: number
}

export interface Area {
  title: string
  /** What stands in the column of the plainest way. */
  plainly?: string
  rows: Row[]
}

export function printArea({ title, plainly, rows }: Area): void {
  const head = ['', 'QuartzMill', plainly ?? '', plainly ? 'ratio' : '', 'wanted', '']
  const lines = [head, ...rows.map(describe)]
  const widths = head.map((_, column) => Math.max(...lines.map(line => line[column]!.length)))
  const text = lines.map(([name = '', ...figures]) =>
    [name.padEnd(widths[0]!), ...figures.map((figure, index) => figure.padStart(widths[index + 1]!))].join(
      '   ',
    ),
  )
  console.log(`\n${title}\n${text.map(line => `  ${line.trimEnd()}`).join('\n')}`)
}

function describe({ name, ours, plain, unit = 'ms', most }: Row): string[] {
  const ratio = plain === undefined ? undefined : ours / plain
  const limit = most === undefined ? '' : `≤ ${most}${ratio === undefined ? ` ${unit}` : ''}`
  const isOver = most !== undefined && (ratio ?? ours) > most * 1.05
  return [
    name,
    `${figure(ours)} ${unit}`,
    plain === undefined ? '' : `${figure(plain)} ${unit}`,
    ratio === undefined ? '' : ratio.toFixed(1),
    limit,
    isOver ? '←' : '',
  ]
}

function figure(value: number): string {
  return value.toLocaleString('en', { maximumFractionDigits: value < 10 ? 2 : 0 })
}
