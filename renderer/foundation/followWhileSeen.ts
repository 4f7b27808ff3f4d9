interface Waiting<News> {
  /** Says what waits. Without it, only the newest news does. */
  gather?: (waiting: readonly News[], news: News) => readonly News[]
  /** Whether news can't wait just now. */
  isUrgent?: () => boolean
}

const keepNewest = <News>(_waiting: readonly News[], news: News) => [news]

/**
 * Takes news while somebody sees the page. What comes while nobody does waits until the page is seen: there is nothing
 * to read and to draw for it before.
 */
export function followWhileSeen<News>(
  subscribe: (listener: (news: News) => void) => () => void,
  take: (news: News) => void,
  { gather = keepNewest, isUrgent = () => false }: Waiting<News> = {},
): () => void {
  let waiting: readonly News[] = []
  const handOn = () => {
    if (document.visibilityState === 'hidden' && !isUrgent()) return
    const news = waiting
    waiting = []
    for (const each of news) take(each)
  }
  const stop = subscribe(news => {
    waiting = gather(waiting, news)
    handOn()
  })
  document.addEventListener('visibilitychange', handOn)
  return () => {
    stop()
    document.removeEventListener('visibilitychange', handOn)
  }
}
