import { useEffect, useState } from 'react'

/** The theme that the gallery shows, for views that take it as an input. */
export function useShownTheme(): string {
  const [theme, setTheme] = useState('void')
  useEffect(() => {
    const root = document.documentElement
    const read = () => setTheme(root.dataset.theme ?? 'void')
    const observer = new MutationObserver(read)
    observer.observe(root, { attributeFilter: ['data-theme'] })
    read()
    return () => observer.disconnect()
  }, [])
  return theme
}
