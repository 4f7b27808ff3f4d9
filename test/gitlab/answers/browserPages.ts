/*
 * Answers the addresses that a person opens in a browser: a project, a branch, a commit or a merge
 * request. Each route finds the project by its path first and fails with a 404 without one. Only
 * the commit page asks git; the others are made from the site's data.
 */
import { browserPage, escapeText } from '../../support/site/browserPage'
import { repositoryFolder } from '../findProject'
import { notFound } from '../refusals'
import { runGit } from '../runGit'
import type { Call, Routes } from '../site'

const html = (title: string, body: string) => browserPage('GitLab', title, body)

/** Finds the project for a browser, which is signed in already and needs no token. */
function needPageProject({ site, params }: Call) {
  const project = site.projects.find(({ path }) => path === params.project)
  if (!project) throw notFound('Project', 'there is neither such an address nor such a project')
  return project
}

export const browserRoutes: Routes = {
  'GET /{project*}/-/commit/{sha}': async call => {
    const folder = repositoryFolder(call.site, needPageProject(call))
    // Keeps only lower-case hexadecimal digits, so that git can't take the rest for an option or a
    // range: "-1a..b" becomes "1ab".
    const sha = call.params.sha!.replaceAll(/[^0-9a-f]/g, '')
    // The format puts the subject on the first line, which becomes the title below; the message's
    // body and the patch follow and are shown as they are.
    const shown = await runGit(['-C', folder, 'show', '--format=%s%n%n%b', sha, '--'])
    const [title = '', ...rest] = shown.toString().split('\n')
    return html(title, `<pre>${escapeText(rest.join('\n'))}</pre>`)
  },
  'GET /{project*}/-/merge_requests/{iid}': call => {
    // Compared as text, so "07" doesn't find number 7.
    const request = needPageProject(call).mergeRequests.find(({ iid }) => String(iid) === call.params.iid)
    if (!request) throw notFound('Merge Request')
    return html(request.title, `<p>${escapeText(request.description ?? '')}</p>`)
  },
  'GET /{project*}/-/tree/{branch}': call => html(`${needPageProject(call).name}: ${call.params.branch}`, ''),
  'GET /{project*}': call => html(needPageProject(call).name, ''),
}
