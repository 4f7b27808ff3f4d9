import { bigSite } from '../../atlassian/bigSite'
import type { AskedRequest } from '../../atlassian/site'
import { startAtlassianSite } from '../../atlassian/startAtlassianSite'

export interface BenchSite {
  url: string
  email: string
  apiToken: string
}

/** A site of 20,000 tickets. To every message it answers with the requests since the one before. */
export async function answerAsJira(): Promise<void> {
  const site = await startAtlassianSite(bigSite({ pages: 0 }))
  process.on('message', () => {
    process.send?.(site.requests satisfies AskedRequest[])
    site.requests = []
  })
  const { email, apiToken = '' } = site.account
  process.send?.({ url: site.url, email, apiToken } satisfies BenchSite)
}
