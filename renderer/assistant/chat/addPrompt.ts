/** The composer's text with a prompt put at its end. What somebody has typed stays, a prompt put there before goes. */
export function addPrompt(text = '', prompt: string, formerPrompt = prompt): string {
  const replaced = [formerPrompt, prompt].find(each => text.endsWith(each)) ?? ''
  const typed = text.slice(0, text.length - replaced.length).trimEnd()
  return typed ? `${typed}\n\n${prompt}` : prompt
}
