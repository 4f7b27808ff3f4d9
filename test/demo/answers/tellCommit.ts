/*
 * Finds the hash in the question, asks for the commit's diff, and on the next pass prints the
 * changed files and the start of the first diff.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { assistantTalk, foundBy, look, say, wasAsked } from './talk'

interface Diff {
  sha: string
  title: string
  files: { path: string; diff: string; newFile?: boolean; deletedFile?: boolean }[]
}

const LONGEST_EXCERPT = 12

/** What a commit changed, with the beginning of its first file. */
export function tellCommit(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  // Needs the word "commit" before 7 to 40 lowercase hex digits, so that an ordinary word or
  // number in a question is not taken for a hash.
  const [, sha] = /\bcommit ([0-9a-f]{7,40})\b/.exec(talk?.question ?? '') ?? []
  if (!talk || !sha) return undefined
  if (!wasAsked(talk, 'get_commit_diff'))
    return look(
      { name: 'get_commit_diff', arguments: { sha } },
      { name: 'get_commit_changed_files', arguments: { sha } },
    )
  const [commit] = foundBy<Diff>(talk, 'get_commit_diff')
  if (!commit) return say(`I can't read commit ${sha}.`)
  // The ticket is known only from a key in the commit's title, such as ABC-12.
  const [key] = /\b[A-Z]+-\d+\b/.exec(commit.title) ?? []
  return say(
    `${commit.sha} **${commit.title}** ${key ? `belongs to ${key}` : 'names no ticket'}. It touches:`,
    '',
    ...commit.files.map(({ path, newFile, deletedFile }) => {
      return `- \`${path}\`${newFile ? ', which is new' : deletedFile ? ', which goes' : ''}`
    }),
    '',
    '```diff',
    ...(commit.files[0]?.diff.split('\n').slice(0, LONGEST_EXCERPT) ?? []),
    '```',
  )
}
