/** What the composer holds once a prompt is put into it: what somebody has typed stays, a former prompt goes. */
export function addPrompt(text = '', prompt: string, formerPrompt = prompt): string {
  const former = [formerPrompt, prompt].find(each => text.endsWith(each)) ?? ''
  const typed = text.slice(0, text.length - former.length).trimEnd()
  return typed ? `${typed}\n\n${prompt}` : prompt
}
