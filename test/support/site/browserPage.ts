export const escapeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

/** What a link from the application opens in a browser: plain, but the right thing. */
export function browserPage(service: string, title: string, body: string) {
  const style = 'body{font:15px/1.5 sans-serif;max-width:44rem;margin:3rem auto;padding:0 1rem}'
  const note = `<p><small>A stand-in for ${service}, running on this machine.</small></p>`
  return {
    headers: { 'content-type': 'text/html;charset=UTF-8' },
    body: `<!doctype html><title>${escapeText(title)}</title><style>${style}</style><h1>${escapeText(title)}</h1>${body}${note}`,
  }
}
