import { memo, useMemo } from 'react'
import { buildLineDiff } from './buildLineDiff'

const MARKERS = { same: '\u00a0', removed: '−', added: '+' }

/** What a proposed text would change, line by line. Worked out once for a pair of texts. */
export const LineDiff = memo(function LineDiff({ current, proposed }: { current: string; proposed: string }) {
  const rows = useMemo(() => buildLineDiff(current, proposed), [current, proposed])
  return (
    <ol className="line-diff">
      {rows.map(({ type, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows stay as they are
        <li key={index} className={`line-diff__row line-diff__row--${type}`}>
          <span>{MARKERS[type]}</span>
          {text || '\u00a0'}
        </li>
      ))}
    </ol>
  )
})
