/*
 * Lets a git client clone and fetch over HTTP. serveGit checks the caller, finds the project and
 * checks the right to read its code, in that order, before it hands the request to git's
 * http-backend. That program speaks CGI: it takes the request from environment variables and its
 * input, and its output is split into status, headers and body here.
 */
import { Refusal } from '../../support/site/Refusal'
import { isSamePath, mayReadCode, repositoryFolder } from '../findProject'
import { runGit } from '../runGit'
import type { Answer, Call, Routes } from '../site'

/** Refuses with a text that git prints line by line, after "remote: ". */
function refuseGit(status: number, said: string, headers?: Record<string, string>): Refusal {
  // The same text serves as the body of the answer and as the refusal's explanation.
  return new Refusal(status, said, said, { 'content-type': 'text/plain; charset=utf-8', ...headers })
}

/** Git's own server program does the work, once the password and the right to read the code are checked. */
async function serveGit(call: Call): Promise<Answer> {
  const { site, caller, params, query, headers, method, body } = call
  // The header with the 401 is what makes git ask for a name and password, or send those it has,
  // and try again.
  if (!caller) {
    const said =
      'HTTP Basic: Access denied. If a password was provided for Git authentication, the password was incorrect or you are required to use a token instead of a password.'
    throw refuseGit(401, said, { 'www-authenticate': 'Basic realm="GitLab"' })
  }
  const wanted = params.repository!
  // An earlier path leads to the moved project, until another one takes it.
  const project =
    site.projects.find(({ path }) => isSamePath(path, wanted)) ??
    site.projects.find(({ earlierPaths = [] }) => earlierPaths.some(path => isSamePath(path, wanted)))
  if (!project)
    throw refuseGit(
      404,
      "The project you were looking for could not be found or you don't have permission to view it.",
    )
  // A caller without a list of scopes isn't limited by them; one with a list needs read_repository
  // in it.
  if (!mayReadCode(caller, project) || caller.scopes?.includes('read_repository') === false)
    throw refuseGit(403, 'You are not allowed to download code from this project.')

  // The project's folder and PATH_INFO together name the file or service that is wanted, such as
  // "/info/refs". GIT_HTTP_EXPORT_ALL is needed because git otherwise serves only repositories
  // that hold a marker file. GIT_PROTOCOL passes on which version of the protocol the client
  // offers.
  const output = await runGit(['http-backend'], {
    input: body,
    env: {
      GIT_PROJECT_ROOT: repositoryFolder(site, project),
      GIT_HTTP_EXPORT_ALL: '1',
      GIT_PROTOCOL: String(headers['git-protocol'] ?? ''),
      PATH_INFO: `/${params.rest}`,
      QUERY_STRING: query.toString(),
      REQUEST_METHOD: method,
      CONTENT_TYPE: headers['content-type'] ?? '',
      CONTENT_LENGTH: String(body.length),
      HTTP_CONTENT_ENCODING: headers['content-encoding'] ?? '',
      REMOTE_USER: caller.username,
    },
  })
  // The first blank line ends the headers. Only they are decoded; the body stays in bytes, since
  // it can hold packed objects.
  const end = output.indexOf('\r\n\r\n')
  const said = output
    .subarray(0, end)
    .toString()
    .split('\r\n')
    .map(line => line.split(': ') as [string, string])
  // The program gives a Status only when it isn't 200. It has words after the number, as in "404
  // Not Found", which parseInt leaves out.
  const { Status = '200', ...given } = Object.fromEntries(said)
  return { status: Number.parseInt(Status, 10), headers: given, body: output.subarray(end + 4) }
}

export const gitRoutes: Routes = {
  'GET /{repository*}.git/{rest*}': serveGit,
  'POST /{repository*}.git/{rest*}': serveGit,
}
