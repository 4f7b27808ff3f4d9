type Gather<News> = (waiting: readonly News[], news: News) => readonly News[]

const keepNewest = <News>(_waiting: readonly News[], news: News) => [news]

/**
 * Takes news while somebody sees the page. What comes while nobody does waits until the page is seen: there is nothing
 * to read and to draw for it before. `gather` says what waits, which is the newest alone unless it says otherwise.
 */
export function followWhileSeen<News>(
  subscribe: (listener: (news: News) => void) => () => void,
  take: (news: News) => void,
  gather: Gather<News> = keepNewest,
): () => void {
  let waiting: readonly News[] = []
  const handOn = () => {
    if (document.visibilityState === 'hidden') return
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
