import { Refusal } from '../support/site/Refusal'
import { documentText } from './documents/documentText'
import type { Routes } from './site'

const escapeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

function html(title: string, body: string) {
  const style = 'body{font:15px/1.5 sans-serif;max-width:44rem;margin:3rem auto;padding:0 1rem}'
  const note = '<p><small>A stand-in for Jira and Confluence, running on this machine.</small></p>'
  return {
    headers: { 'content-type': 'text/html;charset=UTF-8' },
    body: `<!doctype html><title>${escapeText(title)}</title><style>${style}</style><h1>${escapeText(title)}</h1>${body}${note}`,
  }
}

/** What a link from the application opens in a browser: plain, but the right thing. */
export const browserRoutes: Routes = {
  'GET /browse/{key}': ({ site, params }) => {
    const issue = site.issues.find(({ key }) => key === params.key)
    if (!issue) throw new Refusal(404, 'No such issue.')
    const blocks = issue.description?.content?.map(node => `<p>${escapeText(documentText(node))}</p>`) ?? []
    return html(`${issue.key} ${issue.summary}`, blocks.join(''))
  },
  'GET /wiki/spaces/{space}/pages/{id}': ({ site, params }) => {
    const page = site.pages.find(({ id }) => id === params.id)
    if (!page) throw new Refusal(404, 'No such page.')
    return html(page.title, page.body)
  },
}
browserRoutes['GET /wiki/spaces/{space}/pages/{id}/{title}'] =
  browserRoutes['GET /wiki/spaces/{space}/pages/{id}']!
