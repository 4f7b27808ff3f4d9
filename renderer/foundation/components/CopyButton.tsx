import { Check, Copy, type LucideIcon } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button, type ButtonProps } from './Button'
import { IconButton } from './IconButton'

const SHOWN_MS = 1500

interface CopyButtonProps {
  text: string
  label: string
  onCopied?: () => void
  tooltip?: string
  icon?: LucideIcon
  /** Shows the label beside the icon. */
  labelled?: boolean
  disabled?: boolean
  className?: string
  look?: ButtonProps['look']
  /** It is small unless this says otherwise, as among a dialog's buttons. */
  small?: boolean
}

/** Says for a moment that the text has been copied. */
export function CopyButton({ text, label, tooltip = label, labelled, onCopied, ...rest }: CopyButtonProps) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [copied])

  const common = {
    small: true,
    icon: copied ? Check : Copy,
    onClick: () =>
      void navigator.clipboard.writeText(text).then(
        () => {
          setCopied(true)
          onCopied?.()
        },
        () => {},
      ),
    ...rest,
  }
  if (labelled)
    return (
      <Button tooltip={tooltip} {...common}>
        {copied ? 'Copied' : label}
      </Button>
    )
  return <IconButton label={copied ? 'Copied' : label} tooltip={copied ? 'Copied' : tooltip} {...common} />
}
