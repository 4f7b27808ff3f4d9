const isMac = navigator.platform.startsWith('Mac')

/** A shortcut as the keys of this machine are labelled. */
export function nameShortcut(key: string, { shift = false } = {}): string {
  return isMac ? `⌘${shift ? '⇧' : ''}${key}` : `Ctrl+${shift ? 'Shift+' : ''}${key}`
}
