import { bigSite } from '../../atlassian/bigSite'
import { startAtlassianSite } from '../../atlassian/startAtlassianSite'

/** A stand-in site of 20,000 tickets. Tells its address, and who may read it. */
export async function serveJira(): Promise<void> {
  const { url, account } = await startAtlassianSite(bigSite({ pages: 0 }))
  process.send?.([url, account.email, account.apiToken])
}
