/*
 * Plays an office and a home desktop as two launches of the app that share one cloud, one Jira,
 * one GitLab and one gateway. The office makes a team and puts its setup in the cloud; home signs
 * in, syncs and joins that team. Then both rename the team before either syncs again. The office
 * syncs first, so the conflict shows up at home, where its own name is kept and has to appear in
 * the standup view.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { startCloud } from '../cloud/startCloud'
import { connectWorkspace } from '../demo/connectWorkspace'
import { startGateway } from '../gateway/startGateway'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'
import { makeTestBrowser } from '../support/testBrowser'

/** While setup is synced, its buttons rest, and a click is lost. */
const press = (page: Page, name: string) =>
  page.locator(`::-p-xpath(//button[not(@aria-disabled)][contains(., "${name}")])`).click()

test.runIf(process.platform !== 'win32')(
  'a team that was made at the office holds its standup at home',
  async () => {
    const cloud = await startCloud({ approval: 'approve' })
    const site = await startAtlassianSite()
    const gitlab = await startGitLabSite()
    const gateway = await startGateway()
    const browser = makeTestBrowser()
    onTestFinished(async () => {
      // Registered before any app is launched. Such handlers run in reverse order, so both apps
      // have stopped before the servers they talk to go away.
      for (const standIn of [cloud, site, gitlab, gateway]) await standIn.stop()
      browser.remove()
    })
    async function openAccount(): Promise<Page> {
      const { page, stop } = await launchApp({
        env: { ...cloud.env, PATH: browser.PATH, QUARTZMILL_GATEWAY_URL: gateway.url },
      })
      onTestFinished(stop)
      await connectWorkspace(page, site, gitlab, gateway)
      return page
    }
    async function signIn(page: Page) {
      await page.reload()
      await page.locator('::-p-aria(Settings)').click()
      await page.locator('::-p-text(Account)').click()
      await page.locator('::-p-text(Sign in through QuartzMill Cloud)').click()
    }

    const office = await openAccount()
    await office.evaluate(async () => {
      const [project] = await window.quartzMill.listJiraProjects()
      await window.quartzMill.createTeam({ name: 'Night watch', jiraProjectId: project!.id })
    })
    await signIn(office)
    await press(office, 'Create cloud setup for this workspace')
    // Home isn't launched until this button shows, so it can't look for a cloud setup that is
    // still being made.
    await office.locator('::-p-text(Sync setup now)').wait()

    const home = await openAccount()
    await signIn(home)
    await press(home, 'Sync setup now')
    await press(home, 'Same, join them')
    await home.locator('::-p-text(Pending changes)').wait()
    // Takes the first team in the list, which is the right one because this test makes only one.
    const rename = (page: Page, name: string) =>
      page.evaluate(async name => {
        const [team] = await window.quartzMill.listTeams()
        await window.quartzMill.updateTeam({ id: team!.id, patch: { name } })
      }, name)
    expect(
      await home.evaluate(async () => (await window.quartzMill.listTeams()).map(({ name }) => name)),
    ).toEqual(['Night watch'])

    await rename(office, 'Day watch')
    await rename(home, 'Evening watch')
    await press(office, 'Sync setup now')
    // A change without data or without a name leaves a falsy entry here, which the check below
    // passes over.
    const names = () =>
      cloud.setup.history.map(({ change }) => change.data && 'name' in change.data && change.data.name)
    // The office's name has to be in the cloud before home syncs. Otherwise home could be first
    // with its own name, and the conflict would turn up at the office.
    await expect.poll(() => names()).toContain('Day watch')
    await press(home, 'Sync setup now')
    await home.locator('::-p-text(both changed team “Evening watch”)').wait()
    await press(home, 'Keep this desktop')
    // Settings stay open until the conflict notice is gone, so the choice has been taken in before
    // the standup view is opened.
    await home.waitForFunction(() => !document.body.textContent.includes('both changed'))
    await home.locator('::-p-aria(Close)').click()
    await home.locator('::-p-text(Standup)').click()
    await home.locator('::-p-text(Evening watch)').wait()
  },
)
