/*
 * Shows an issue or a wiki page as plain HTML at the address a browser would open, built from the
 * site's current data. What isn't on the site is refused with 404.
 */
import { browserPage, escapeText } from '../support/site/browserPage'
import { Refusal } from '../support/site/Refusal'
import { documentText } from './documents/documentText'
import type { Routes } from './site'

const html = (title: string, body: string) => browserPage('Jira and Confluence', title, body)

export const browserRoutes: Routes = {
  'GET /browse/{key}': ({ site, params }) => {
    const issue = site.issues.find(({ key }) => key === params.key)
    if (!issue) throw new Refusal(404, 'No such issue.')
    // Each top node of the description becomes one paragraph of escaped text; without a
    // description the body is empty.
    const blocks = issue.description?.content?.map(node => `<p>${escapeText(documentText(node))}</p>`) ?? []
    return html(`${issue.key} ${issue.summary}`, blocks.join(''))
  },
  'GET /wiki/spaces/{space}/pages/{id}': ({ site, params }) => {
    const page = site.pages.find(({ id }) => id === params.id)
    if (!page) throw new Refusal(404, 'No such page.')
    return html(page.title, page.body)
  },
}
// The id alone finds the page, so the address that ends in a title can share the handler.
browserRoutes['GET /wiki/spaces/{space}/pages/{id}/{title}'] =
  browserRoutes['GET /wiki/spaces/{space}/pages/{id}']!
