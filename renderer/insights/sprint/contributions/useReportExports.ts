import { useCallback, useState } from 'react'
import type { SprintSummaryGraphicInput } from '../../../../shared/insights/sprintSummary'
import { failureText } from '../../../foundation/failureText'

interface ReportExportsInputs {
  sprintName: string
  summary?: string
  themeId: string
}

/** Exports a report as the draft of a Confluence page or as a picture. */
export function useReportExports({ sprintName, summary, themeId }: ReportExportsInputs) {
  const [queuing, setQueuing] = useState(false)
  /**
   * The state of the picture, with the news of whichever export was asked for last, the draft included. The message is
   * empty while that export still runs, and absent while the report's own message is the newest.
   */
  const [graphic, setGraphic] = useState<{ state: 'idle' | 'exporting' | 'error'; message?: string }>({
    state: 'idle',
  })

  const forgetNews = useCallback(() => setGraphic(({ state }) => ({ state })), [])
  const begin = (next?: 'exporting') =>
    setGraphic(({ state, message }) => ({ state: next ?? state, message: message && '' }))

  async function exportToConfluence() {
    if (!summary) return
    setQueuing(true)
    begin()
    try {
      const title = `Sprint narrative — ${sprintName}`
      await window.quartzMill.createDocDraftProposal({ title, bodyMarkdown: summary })
      setGraphic({
        state: 'idle',
        message:
          'Queued as a Confluence doc draft — review and apply it from Agent proposals on the dashboard.',
      })
    } catch (error) {
      setGraphic({ state: 'error', message: failureText(error, 'Unable to queue the Confluence draft.') })
    } finally {
      setQueuing(false)
    }
  }

  async function exportGraphic(layout: SprintSummaryGraphicInput['layout']) {
    if (!summary)
      return setGraphic({ state: 'error', message: 'Generate an AI summary before exporting a graphic.' })
    begin('exporting')
    try {
      const { filePath } = await window.quartzMill.exportSprintSummaryGraphic({
        sprintName,
        summaryMarkdown: summary,
        layout,
        themeId: themeId as SprintSummaryGraphicInput['themeId'],
      })
      setGraphic({ state: 'idle', message: `Graphic saved to ${filePath}` })
    } catch (error) {
      setGraphic({ state: 'error', message: failureText(error, 'Unable to export sprint summary graphic.') })
    }
  }

  return { queuing, graphic, forgetNews, exportToConfluence, exportGraphic }
}
