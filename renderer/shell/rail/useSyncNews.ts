import { useEffect } from 'react'
import { useStateOf } from '../../foundation/useStateOf'

/**
 * What a press on the sync button has led to, in words for people who don't see it. Nothing is said of a sync that
 * nobody asked for, nor of one that ended because its workspace was left.
 */
export function useSyncNews(workspaceId: string | undefined, syncing: boolean, message: string | undefined) {
  const [asked, setAsked] = useStateOf(workspaceId, false)
  const [news, setNews] = useStateOf<string | undefined>(workspaceId, undefined)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the message counts at the end
  useEffect(() => {
    if (!asked) return
    if (syncing) setNews('Syncing…')
    else if (news) {
      setNews(message ?? 'Synced.')
      setAsked(false)
    }
  }, [asked, syncing])

  return {
    news,
    expect() {
      setAsked(true)
      setNews(undefined)
    },
  }
}
