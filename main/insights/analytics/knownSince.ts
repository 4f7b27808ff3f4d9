import type { AnalyticsWindow } from './scope'

/** From when on all of several projects is known: nothing while one of them is yet to be read. */
export function knownSince(begins: readonly (string | null | undefined)[]): string | undefined {
  const read = begins.filter(begin => typeof begin === 'string')
  return read.length === begins.length ? (read.toSorted().at(-1) ?? '') : undefined
}

export function isKnown({ since }: Pick<AnalyticsWindow, 'since'>, begin: string | undefined): boolean {
  return begin !== undefined && begin <= since
}
