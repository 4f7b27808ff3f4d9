import { type AtlassianSite, startAtlassianSite } from '../atlassian/startAtlassianSite'
import { demoSite } from './data'

/** The made-up company's Jira and Confluence. Its first account is the one to connect with. */
export async function startDemoSite(): Promise<AtlassianSite> {
  const site = await startAtlassianSite()
  return Object.assign(site, demoSite({ url: site.url }))
}
