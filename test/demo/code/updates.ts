import type { Dice } from '../../atlassian/dice'

/** A dependency with its version, as package.json, go.mod and the app's own list write it. */
const VERSION =
  /^(?<before>\s*"?)(?<name>[\w@./-]*[a-z][\w./-]*)(?<between>"?(?:: "\^|=| v))(?<major>\d+)\.(?<minor>\d+)(?:\.(?<patch>\d+))?/gm
const FILES = ['package.json', 'go.mod', 'versions.properties']

/** The small update of a dependency that every team makes every few days. */
export function updateOne(
  files: Map<string, string>,
  dice: Dice,
): { message: string; files: Record<string, string> } {
  const path = FILES.find(name => files.has(name))!
  const text = files.get(path)!
  // React's turn comes with a ticket of its own.
  const found = dice.pick(
    [...text.matchAll(VERSION)].filter(({ groups }) => !groups!.name!.startsWith('react')),
  )
  const { before, name, between, major, minor, patch } = found.groups!
  const next = dice.below(3)
    ? `${major}.${minor}.${Number(patch ?? 0) + 1 + dice.below(3)}`
    : `${major}.${Number(minor) + 1}.0`
  const end = found.index + found[0].length
  const content = `${text.slice(0, found.index)}${before}${name}${between}${next}${text.slice(end)}`
  files.set(path, content)
  return { message: `Update ${name} to ${next}`, files: { [path]: content } }
}
