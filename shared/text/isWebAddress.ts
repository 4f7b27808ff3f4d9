/** Of a link: other addresses mean nothing outside the place that the text comes from. */
export function isWebAddress(target: string): boolean {
  return /^(?:https?:\/\/|mailto:)/i.test(target)
}
