import { User } from 'lucide-react'
import { useState } from 'react'
import { joinClassNames } from '../joinClassNames'

interface AvatarProps {
  /** Without a name the avatar stands for nobody. */
  name?: string
  url?: string
  large?: boolean
  tooltip?: string
}

/** Decoration beside a name. Where it stands alone, its tooltip says who it is. */
export function Avatar({ name, url, large, tooltip }: AvatarProps) {
  const [brokenUrl, setBrokenUrl] = useState<string>()
  const picture = url && url !== brokenUrl && (
    // Lazy, or a board of a hundred people would wait for each picture before it shows.
    <img
      loading="lazy"
      src={url}
      alt=""
      decoding="async"
      referrerPolicy="no-referrer"
      onError={() => setBrokenUrl(url)}
    />
  )
  return (
    <span
      className={joinClassNames(
        'qm-avatar',
        large && 'qm-avatar--large',
        name === undefined && 'qm-avatar--none',
      )}
      {...(tooltip
        ? { role: 'img', 'aria-label': tooltip, 'data-tooltip': tooltip }
        : { 'aria-hidden': true })}
    >
      {picture || (name === undefined ? <User /> : initials(name) || '?')}
    </span>
  )
}

/** The capitals of the first two words, nothing for a blank name. */
export function initials(name: string): string {
  return name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map(([first = '']) => first.toUpperCase())
    .join('')
}
