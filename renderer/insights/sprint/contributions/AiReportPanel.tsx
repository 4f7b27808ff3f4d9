/*
 * Shows the sprint report that the assistant wrote, with buttons to generate it, copy it, queue it
 * as a Confluence draft or save it as a picture. Generate and Graphic only open a dialog; the work
 * starts when that dialog is confirmed. The report's text, state and message come in through
 * `report`, while the chosen contributors, the layout and the open dialog are state of this panel.
 * `useReportExports` keeps the state of the exports, and its message competes with the report's
 * own for a single notice.
 */
import { Check, FileText, Image, Sparkles } from 'lucide-react'
import { useLayoutEffect, useState } from 'react'
import { Banner } from '../../../foundation/components/Banner'
import { Button } from '../../../foundation/components/Button'
import { CopyButton } from '../../../foundation/components/CopyButton'
import { Heading } from '../../../foundation/components/Heading'
import { News } from '../../../foundation/components/News'
import { AgentMarkdown } from '../../../foundation/text/AgentMarkdown'
import { useStateOf } from '../../../foundation/useStateOf'
import type { SprintContributionReport } from '../model/contributionReport'
import type { SprintAiReport } from '../useSprintAiReport'
import { GenerateReportDialog } from './GenerateReportDialog'
import { GraphicLayoutDialog, type Layout } from './GraphicLayoutDialog'
import { useReportExports } from './useReportExports'

interface AiReportPanelProps {
  contributions: SprintContributionReport
  /**
   * The dashboard counts tickets that moved on as well, so a sprint whose tickets have all moved
   * on can still be reported on. Zero disables Generate.
   */
  ticketCount: number
  report: SprintAiReport
  themeId: string
  openRouterConnected: boolean
  /**
   * Receives the report reduced to the contributors ticked in the dialog, not the whole
   * `contributions` above.
   */
  onGenerateAiSummary: (contributions: SprintContributionReport) => void
}

/** The assistant's report on the sprint, and the ways to pass it on. */
export function AiReportPanel({
  contributions,
  ticketCount,
  report: { summary, state, message },
  themeId,
  openRouterConnected,
  onGenerateAiSummary,
}: AiReportPanelProps) {
  const everyone = contributions.contributors.map(({ id }) => id)
  // The ids are joined into one string because `everyone` is a new array on each render, while the
  // string stays equal for as long as the ids and their order do.
  const [chosen, setChosen] = useStateOf(everyone.join('\n'), everyone)
  // Kept here and not in the dialog, which is unmounted on closing, so that the last choice is
  // still set when it opens again.
  const [layout, setLayout] = useState<Layout>('tall')
  // One value for both dialogs, so that they can't be open together; undefined means that neither
  // is.
  const [dialog, setDialog] = useState<'generate' | 'layout'>()
  const exports = useReportExports({ sprintName: contributions.sprintName, summary, themeId })
  const { queuing, graphic, forgetNews } = exports
  // There is room for one notice. A new one about the report takes the place of one about an export.
  useLayoutEffect(() => {
    // Removes the export's message altogether, so that `??` below falls through to the report's.
    // As a layout effect it runs before the browser paints, so the older export notice doesn't
    // flash up first. `forgetNews` keeps its identity between renders; otherwise this would run on
    // each one and wipe out export news while a report message stands.
    if (message) forgetNews()
  }, [message, forgetNews])
  const close = () => setDialog(undefined)
  const generating = state === 'generating'
  // It has to be `??` and not `||`: a new export turns an earlier export message into an empty
  // string, which hides the notice while it runs. With `||` the older message of the report would
  // come back for that time.
  const news = graphic.message ?? message
  // The tone follows whichever message is shown. After a failed report and then a saved picture,
  // `graphic.message` is set and `graphic.state` is 'idle', so the notice is good news although
  // `state` is still 'error'.
  const failed = (graphic.message ? graphic.state : state) === 'error'
  return (
    <aside className="ai-report" aria-label="AI Report">
      <header className="ai-report__head">
        <Heading line level={3} label="AI Report" title="Executive summary" />
        <Button
          small
          look="primary"
          icon={Sparkles}
          busy={generating}
          disabled={!openRouterConnected || ticketCount === 0}
          tooltip={
            !openRouterConnected
              ? 'Connect OpenRouter to generate an AI executive summary.'
              : ticketCount === 0
                ? 'This sprint has no tickets to report on.'
                : undefined
          }
          onClick={() => setDialog('generate')}
        >
          {generating ? 'Generating' : 'Generate'}
        </Button>
      </header>
      <div className="ai-report__tools">
        <CopyButton
          labelled
          look="ghost"
          label="Copy"
          tooltip="Copy the report as Markdown"
          text={summary ?? ''}
          disabled={!summary}
        />
        <Button
          small
          look="ghost"
          icon={FileText}
          tooltip="Queue this report as a Confluence doc draft (reviewed under Agent proposals on the dashboard before anything is created)"
          busy={queuing}
          disabled={!summary || queuing}
          data-once
          onClick={exports.exportToConfluence}
        >
          {queuing ? 'Queuing' : 'Confluence'}
        </Button>
        <Button
          small
          look="ghost"
          icon={Image}
          busy={graphic.state === 'exporting'}
          disabled={!summary || graphic.state === 'exporting'}
          onClick={() => setDialog('layout')}
        >
          {graphic.state === 'exporting' ? 'Exporting' : 'Graphic'}
        </Button>
      </div>
      <News>
        {news &&
          (failed ? (
            <Banner tone="bad">{news}</Banner>
          ) : (
            <p className="ai-report__news">
              <Check size={14} />
              {news}
            </p>
          ))}
      </News>
      <div className="ai-report__text qm-scroll">
        {summary ? (
          <AgentMarkdown content={summary} />
        ) : generating ? (
          <p className="muted">Writing the report…</p>
        ) : (
          <p className="muted">
            Generate an AI-formatted sprint report for leadership. The report will render here with markdown
            headings, lists, emphasis, and ticket references.
          </p>
        )}
      </div>
      {dialog === 'generate' && (
        <GenerateReportDialog
          contributions={contributions}
          chosen={chosen}
          onChoose={setChosen}
          onClose={close}
          onGenerate={selected => {
            // `selected` is already filtered by the dialog. `chosen` stays as it is, so the same
            // people are ticked next time.
            onGenerateAiSummary(selected)
            close()
          }}
        />
      )}
      {dialog === 'layout' && (
        <GraphicLayoutDialog
          layout={layout}
          exporting={graphic.state === 'exporting'}
          onChoose={setLayout}
          onClose={close}
          onExport={() => {
            close()
            // Not awaited: the dialog is gone by now, the Graphic button shows the progress, and
            // `exportGraphic` turns a failed export into a message instead of rejecting.
            void exports.exportGraphic(layout)
          }}
        />
      )}
    </aside>
  )
}
