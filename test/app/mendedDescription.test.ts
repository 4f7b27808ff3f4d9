/*
 * Mends a Jira description twice in the app's window and looks at the site's own copy after each
 * save. The first edit changes a word in a paragraph and has to leave the image and the table as
 * they were. The second changes a table cell after somebody else rewrote the paragraph on the
 * site, and both changes have to survive.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { connectWorkspace } from '../demo/connectWorkspace'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'

const paragraph = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] })
const row = (type: string, ...texts: string[]) => ({
  type: 'tableRow',
  content: texts.map(text => ({ type, attrs: { background: '#deebff' }, content: [paragraph(text)] })),
})
const image = {
  type: 'mediaSingle',
  attrs: { layout: 'center' },
  content: [{ type: 'media', attrs: { type: 'file', id: 'a1', collection: '' } }],
}
const table = {
  type: 'table',
  content: [row('tableHeader', 'Step', 'Who'), row('tableCell', 'Build', 'Mia')],
}

test('what is mended in the window changes nothing beside it in Jira', async () => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const gitlab = await startGitLabSite()
  onTestFinished(() => gitlab.stop())
  const content = [paragraph('Mend teh build'), image, table]
  const issue = site.addIssue({ summary: 'Ship it', description: { type: 'doc', version: 1, content } })

  const { page, stop } = await launchApp()
  onTestFinished(stop)
  await connectWorkspace(page, site, gitlab)
  await page.locator('::-p-aria([name="Backlog"][role="button"])').click()
  await page.locator('::-p-text(Ship it)').click()
  await page.locator('::-p-aria([name="Edit description"])').click()
  await page.waitForSelector('textarea[aria-label="Description"]:focus')
  // Characters 5 to 8 of "Mend teh build" are "teh", so the typed word replaces just that. It
  // holds only while the field begins with the first paragraph.
  await page.evaluate(() => (document.activeElement as HTMLTextAreaElement).setSelectionRange(5, 8))
  await page.keyboard.type('the')
  await page.locator('::-p-text(Save to Jira)').click()
  await page.locator('::-p-text(Saved to Jira.)').wait()
  expect(issue.description?.content).toEqual([paragraph('Mend the build'), image, table])

  // A colleague writes above the image while the table is being mended here.
  issue.description!.content![0] = paragraph('Mend the build, says Mia')
  await page.locator('::-p-aria([name="Edit description"])').click()
  await page.waitForSelector('textarea[aria-label="Description"]:focus')
  await page.evaluate(() => {
    const field = document.activeElement as HTMLTextAreaElement
    // The first "Mia" in the field has to be the one in the table, so the field must still show
    // the paragraph from before the colleague's change.
    const at = field.value.indexOf('Mia')
    field.setSelectionRange(at, at + 3)
  })
  await page.keyboard.type('Ida')
  await page.locator('::-p-text(Save to Jira)').click()
  await page.locator('::-p-text(says Mia)').wait()
  // In the JSON, "Mia" with both quotes matches the table cell but not the paragraph that ends in
  // "says Mia", so the replacement changes the expected cell alone.
  expect(JSON.stringify(issue.description?.content)).toBe(
    JSON.stringify([paragraph('Mend the build, says Mia'), image, table]).replace('"Mia"', '"Ida"'),
  )
})
