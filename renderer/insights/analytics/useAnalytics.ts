import { useEffect, useRef, useState } from 'react'
import type { AnalyticsQueryInput, AnalyticsQueryResult } from '../../../shared/insights/analytics'
import { failureText } from '../../foundation/failureText'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'

const QUIET_MS = 200

/**
 * The answer to the newest request. Until it arrives, and when the request fails, the last answer stays.
 *
 * @param syncedAt how new the data is: the request is sent again whenever that changes
 */
export function useAnalytics(request: AnalyticsQueryInput | undefined, syncedAt: string) {
  const [result, setResult] = useState<AnalyticsQueryResult>()
  const [query, setQuery] = useState<{ state: 'idle' | 'loading' | 'error'; failure?: string }>({
    state: 'idle',
  })
  const newest = useRef(0)

  const send = useSteadyCallback(async () => {
    if (!request) return
    const own = ++newest.current
    const isNewest = () => own === newest.current
    setQuery({ state: 'loading' })
    try {
      const answer = await window.quartzMill.queryAnalytics(request)
      if (!isNewest()) return
      setResult(answer)
      setQuery({ state: 'idle' })
    } catch (error) {
      if (isNewest()) setQuery({ state: 'error', failure: failureText(error, 'Failed to load analytics.') })
    }
  })

  const asked = request && `${JSON.stringify(request)} ${syncedAt}`
  // Somebody who changes several filters in a row sends one request, once they pause.
  useEffect(() => {
    if (!asked) {
      newest.current++
      setResult(undefined)
      setQuery({ state: 'idle' })
      return
    }
    const timer = setTimeout(() => void send(), QUIET_MS)
    return () => clearTimeout(timer)
  }, [asked, send])

  return { result, query, send }
}
