import { diffLines, type LineDiffRow } from '../../../shared/text/diffLines'
import { splitLines } from '../../../shared/text/markdownLines'

/** The lines of both texts in reading order; where they differ, what was removed comes first. */
export function buildLineDiff(current: string, proposed: string): LineDiffRow[] {
  return diffLines(splitLines(current), splitLines(proposed))
}
