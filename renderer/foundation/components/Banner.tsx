import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert, X } from 'lucide-react'
import { type ReactNode, type Ref, useRef } from 'react'
import { joinClassNames } from '../joinClassNames'
import { useFocusAfterRemoval } from '../layers/useFocusAfterRemoval'
import { Button } from './Button'

type Tone = 'ok' | 'warn' | 'bad' | 'info'

const ICONS: Record<Tone, LucideIcon> = { ok: CircleCheck, warn: TriangleAlert, bad: CircleAlert, info: Info }

interface BannerProps {
  /** For news that take the keyboard. */
  ref?: Ref<HTMLDivElement>
  tone: Tone
  /** Inside a dialog or a form it stands apart with edges of its own. */
  boxed?: boolean
  /** It stands in a `News`, which tells it. */
  inNews?: boolean
  actions?: ReactNode
  onDismiss?: () => void
  children: ReactNode
}

/** News about the whole view, or the failure of what was just tried. */
export function Banner({ ref, tone, boxed, inNews, actions, onDismiss, children }: BannerProps) {
  const Icon = ICONS[tone]
  const dismissal = useRef<HTMLButtonElement>(null)
  useFocusAfterRemoval(dismissal)
  return (
    <div
      ref={ref}
      tabIndex={ref ? -1 : undefined}
      className={joinClassNames('qm-banner', boxed && 'qm-banner--boxed')}
      data-tone={tone}
      role={inNews ? undefined : tone === 'bad' ? 'alert' : 'status'}
    >
      <Icon />
      <div className="qm-banner__text">{children}</div>
      {actions}
      {onDismiss && (
        <Button ref={dismissal} look="ghost" small icon={X} onClick={onDismiss}>
          Dismiss
        </Button>
      )}
    </div>
  )
}
