/*
 * Serves the project list, the statuses of a project and the list of fields. Projects come from
 * the shared lookups, which apply the caller's rights, and are written by the shared reply
 * functions. The field list joins a fixed set of system fields with two custom ones, whose ids
 * come from the site's settings.
 */
import type { Routes } from '../site'
import { listedProjects, needProject, visibleProjects } from './findRecords'
import { offsetPageWithEnd } from './offsetPage'
import { issueTypeReply, projectReply, statusReply } from './records'

export const projectRoutes: Routes = {
  'GET /rest/api/3/project/search': call => {
    // Only the "browse" action leaves out closed projects; any other request lists them too.
    const isListed = call.query.get('action') === 'browse' ? visibleProjects : listedProjects
    // Sorting comes before paging, so that offsets mean the same from one page to the next.
    const projects = isListed(call).toSorted((a, b) => a.key.localeCompare(b.key))
    const page = offsetPageWithEnd(call, projects, { most: 100 })
    return { body: { ...page, values: page.values.map(project => projectReply(call.site, project)) } }
  },

  /** Each issue type with the statuses of its workflow, so most statuses come several times. */
  'GET /rest/api/3/project/{key}/statuses': call => {
    const project = needProject(call)
    // The statuses belong to the project, so they are written once and each issue type gets the
    // same list.
    const statuses = project.statusIds.map(id => statusReply(call.site, id))
    return {
      body: project.issueTypes.map(({ id }) => ({ ...issueTypeReply(call.site, project, id), statuses })),
    }
  },

  'GET /rest/api/3/field': ({ site }) => {
    const { sprintFieldId, storyPointsFieldId } = site.settings
    const system = [
      'summary',
      'description',
      'status',
      'assignee',
      'reporter',
      'priority',
      'labels',
      'project',
      'created',
      'updated',
    ]
    // The number is what is left of the id without its first run of other characters:
    // customfield_10016 gives cf[10016] and customId 10016. An id with letters after its digits
    // would give NaN.
    const custom = (id: string, name: string, schema: object) => ({
      id,
      key: id,
      name,
      custom: true,
      orderable: true,
      navigable: true,
      searchable: true,
      clauseNames: [`cf[${id.replace(/\D+/, '')}]`, name],
      schema: { ...schema, customId: Number(id.replace(/\D+/, '')) },
    })
    return {
      body: [
        ...system.map(id => ({
          id,
          key: id,
          name: id[0]!.toUpperCase() + id.slice(1),
          custom: false,
          clauseNames: [id],
        })),
        custom(storyPointsFieldId, 'Story point estimate', {
          type: 'number',
          custom: 'com.pyxis.greenhopper.jira:jsw-story-points',
        }),
        custom(sprintFieldId, 'Sprint', {
          type: 'array',
          items: 'json',
          custom: 'com.pyxis.greenhopper.jira:gh-sprint',
        }),
      ],
    }
  },
}
