/*
 * Shows how far the sprint or space behind each forecast has come and where it is likely to end.
 * The forecasts arrive computed; this code picks what to show and caps the projection. The
 * question to the assistant is about the whole list, so there is one button in the head of the
 * panel and the rows are plain. The status pill is exported, and the space leaderboard uses it
 * too.
 */
import { Sparkles } from 'lucide-react'
import type { AnalyticsForecast, AnalyticsQueryResult } from '../../../../shared/insights/analytics'
import { Button } from '../../../foundation/components/Button'
import { askAboutForecasts } from '../model/askPrompts'
import { forecastTones, formatDecimal } from '../model/formats'
import { AnalyticsPanel, type AskAgent } from './AnalyticsPanel'

interface ResultPanelProps {
  result: AnalyticsQueryResult
  onAskAgent?: AskAgent
}

/**
 * Without `onAskAgent` the actions are undefined and the head has no button.
 */
export function ForecastPanel({ result: { forecasts }, onAskAgent }: ResultPanelProps) {
  return (
    <AnalyticsPanel
      title="Delivery forecast"
      subtitle="Ticket-count projection from active sprint progress and recent completion rate."
      actions={
        onAskAgent && (
          <Button
            small
            look="ghost"
            icon={Sparkles}
            data-once
            onClick={() => onAskAgent(askAboutForecasts(forecasts))}
          >
            Ask AI
          </Button>
        )
      }
      empty={forecasts.length === 0 && 'No Jira spaces in scope for forecasting.'}
    >
      {forecasts.map(forecast => {
        // The project id is the React key, so the list must hold at most one forecast for a
        // project. Without a sprint name, the row shows the name of the space.
        const { projectId, key, name, sprintName, completed, total, projectedCompletion } = forecast
        // There is room for one note, so the first stands for them all; an empty list gives
        // undefined and no second line.
        const note = forecast.coverageNotes[0]
        // The projection is capped at the total, as more than everything cannot be done: 23.4
        // projected of 20 reads "projected 20.0". The check against undefined keeps a projection
        // of 0 visible.
        return (
          <div key={projectId} className="qm-row">
            <span className="key analytics__key">{key}</span>
            <span className="two-lines">
              <span className="analytics__sprint">
                <span className="cut">{sprintName ?? name}</span>
                <ForecastStatus status={forecast.status} />
              </span>
              {note && <span className="muted small cut">{note}</span>}
            </span>
            <span className="push number analytics__progress">
              {completed}/{total} done
              {projectedCompletion !== undefined && (
                <span className="muted">
                  {' '}
                  projected {formatDecimal(Math.min(projectedCompletion, total))}
                </span>
              )}
            </span>
          </div>
        )
      })}
    </AnalyticsPanel>
  )
}

export function ForecastStatus({ status }: Pick<AnalyticsForecast, 'status'>) {
  // The tone is looked up by the raw status, the text is made readable after that: "at_risk" has
  // the tone "bad" and reads "at risk". A status that forecastTones does not list gets a pill
  // without a tone.
  return (
    <span className="qm-pill" data-tone={forecastTones[status]}>
      {status.replace('_', ' ')}
    </span>
  )
}
