/** Whether a link leads somewhere from here. Other addresses only mean something where the text comes from. */
export function isWebAddress(target: string): boolean {
  return /^(?:https?:\/\/|mailto:)/i.test(target)
}
