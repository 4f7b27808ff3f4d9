import { rmSync } from 'node:fs'
import { Dice } from '../../atlassian/dice'
import { startGitLabSite } from '../../gitlab/startGitLabSite'
import type { Reply } from '../../support/site/interceptions'
import { writerFrom } from '../words'

const PROJECTS = 20
const COMMITS = 500

/** A stand-in with 10,000 commits in 20 projects. Tells its address and a token. */
export async function serveGitLab(): Promise<void> {
  const site = await startGitLabSite({ projects: [] })
  const { title, text } = writerFrom(new Dice(3))
  const start = Date.parse('2026-01-01T08:00:00Z')
  for (let number = 0; number < PROJECTS; number += 1) {
    const commits = Array.from({ length: COMMITS }, (_, index) => ({
      message: `QM-${index} ${title()}\n\n${text(2)}`,
      files: { [`src/${index % 40}.ts`]: `${text(4).replaceAll(', ', '\n')}\n` },
      committedAt: new Date(start + index * 600_000).toISOString(),
    }))
    await site.push(commits, site.addProject({ path: `bench/project-${number}` }))
  }
  // Git takes longer for an answer than all that is measured. What was asked once is answered from memory.
  const known = new Map<string, Reply>()
  site.on(/^GET \/api/, async ({ path, query }, answer) => {
    const key = `${path}?${new URLSearchParams(query)}`
    const reply = known.get(key) ?? (await answer())
    known.set(key, reply)
    return reply
  })
  process.once('exit', () => rmSync(site.folder, { recursive: true, force: true }))
  process.send?.([site.url, site.account.token])
}
