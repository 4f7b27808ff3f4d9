import logoMarkup from './wordmark.svg?raw'

/** Lets the drawing take the colour of the text around it. */
export function themedLogoMarkup(raw: string): string {
  return raw.includes('fill="currentColor"') ? raw : raw.replace('<svg', '<svg fill="currentColor"')
}

const drawing = { __html: themedLogoMarkup(logoMarkup) }

export function QuartzMillLogo({ className }: { className?: string }) {
  return (
    // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup is a file of the page itself
    <span role="img" aria-label="QuartzMill" className={className} dangerouslySetInnerHTML={drawing} />
  )
}
