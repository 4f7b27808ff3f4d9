/*
 * Prepares a team for a standup through the app's own calls in the page. Portraits are turned into
 * PNG in Node first, then handed to the page, where the team is created, its members stored and
 * their pictures uploaded, before audio and brief are made. It needs a workspace whose Jira and
 * GitLab projects are already mirrored, since it looks up their ids there.
 */
import type { Page } from 'puppeteer-core'
import sharp from 'sharp'
import type { SpeechServices } from '../speech/speechServices'
import { people } from './people'

/**
 * The order here becomes the sortOrder of the members.
 */
const MEMBERS = ['priya', 'joris', 'tomas', 'samuel', 'nadia']
const PICTURE_SIZE = 256

/** The five who work on Passage, with their faces and spoken names, ready for a standup. */
export async function gatherTeam(page: Page, { apiKey }: SpeechServices): Promise<void> {
  const faces = await Promise.all(
    MEMBERS.map(async id => {
      const { name, portrait } = people.find(person => person.id === id)!
      // The density makes sharp rasterise a vector picture at a higher resolution before it is
      // scaled to the final width.
      const picture = await sharp(Buffer.from(portrait), { density: 300 })
        .resize(PICTURE_SIZE)
        .png()
        .toBuffer()
      // Arguments of page.evaluate travel as JSON, so the bytes go as base64 text.
      return { name, dataBase64: picture.toString('base64') }
    }),
  )
  // This function runs in the browser and sees nothing of this module, so the key and the faces
  // must be passed in.
  await page.evaluate(
    async (speechKey, members) => {
      const { quartzMill } = window
      await quartzMill.setAgentSettings({ selectedModelId: 'demo/steady' })
      await quartzMill.connectElevenLabs({ apiKey: speechKey })
      const { voices } = await quartzMill.syncElevenLabsVoices()
      const project = (await quartzMill.listJiraProjects()).find(({ key }) => key === 'PAS')!
      const repositories = (await quartzMill.listGitLabProjects()).filter(({ pathWithNamespace }) =>
        pathWithNamespace.includes('/passage/'),
      )
      const connections = await quartzMill.listConnections()
      const connectionOf = (id: string) => connections.find(({ providerId }) => providerId === id)?.id
      // Holds one entry per ticket, so a person may appear often and null stands for nobody.
      // Whoever has no ticket is stored without a Jira user.
      const assignees = (await quartzMill.listJiraTickets()).map(({ assignee }) => assignee)
      const team = await quartzMill.createTeam({
        name: 'Passage crew',
        jiraConnectionId: connectionOf('jira'),
        jiraProjectId: project.id,
        gitlabConnectionId: connectionOf('gitlab'),
        gitlabProjectIds: repositories.map(({ id }) => id),
        activityWindowHours: 72,
        defaultVoiceId: voices[0]?.id,
        transcriptionEnabled: true,
        transcriptionProvider: 'openrouter',
        transcriptionModel: 'demo/listener',
      })
      const stored = await quartzMill.setTeamMembers({
        teamId: team.id,
        members: members.map(({ name }, sortOrder) => ({
          displayName: name,
          jiraUserId: assignees.find(assignee => assignee?.displayName === name)?.id,
          sortOrder,
        })),
      })
      // Uploading needs the ids that storing has just given. Pictures are found again by name, so
      // no two members may share one.
      for (const { id, displayName } of stored) {
        const { dataBase64 } = members.find(({ name }) => name === displayName)!
        const picture = { mimeType: 'image/png', dataBase64 } as const
        await quartzMill.uploadTeamMemberAvatar({ teamId: team.id, memberId: id, ...picture })
      }
      await quartzMill.renderTeamAudio(team.id)
      await quartzMill.generateTeamBrief(team.id)
    },
    apiKey,
    faces,
  )
  await page.reload()
}
