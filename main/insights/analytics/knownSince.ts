import type { AnalyticsWindow } from './scope'

/**
 * From when on the figures of several projects are complete: the latest of their begins, or an empty text without any
 * project. Nothing while one of them is yet to be read.
 */
export function knownSince(begins: readonly (string | null | undefined)[]): string | undefined {
  const read = begins.filter(begin => typeof begin === 'string')
  return read.length === begins.length ? (read.toSorted().at(-1) ?? '') : undefined
}

/** Whether figures that are complete from `begin` on cover the whole window. */
export function isKnown({ since }: Pick<AnalyticsWindow, 'since'>, begin: string | undefined): boolean {
  return begin !== undefined && begin <= since
}
