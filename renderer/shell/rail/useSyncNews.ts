import { useEffect, useState } from 'react'

/** What a press on the button has led to, for people who don't see it turn. A sync that nobody asked for is silent. */
export function useSyncNews(syncing: boolean, message: string | undefined) {
  const [asked, setAsked] = useState(false)
  const [news, setNews] = useState<string>()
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
