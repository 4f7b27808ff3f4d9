/**
 * What Confluence's present editor stores of its own kinds of block: the attributes, the content, and the content once
 * more for readers that know none of this.
 */
function extension(node: string, fallback: string): string {
  // Both arguments go in as they are, so callers must pass finished storage markup.
  return `<ac:adf-extension>${node}<ac:adf-fallback>${fallback}</ac:adf-fallback></ac:adf-extension>`
}

const attribute = (key: string, value: string) => `<ac:adf-attribute key="${key}">${value}</ac:adf-attribute>`
const content = (storage: string) => `<ac:adf-content>${storage}</ac:adf-content>`

/**
 * The same storage goes in twice, as the node's content and inside the fallback, so code that
 * collects text from the result meets it twice unless it skips one copy.
 */
export function editorPanel(type: string, storage: string): string {
  const attributes = attribute('panel-type', type) + attribute('local-id', '54e36e4937ac')
  return extension(
    `<ac:adf-node type="panel">${attributes}${content(storage)}</ac:adf-node>`,
    `<div class="panel conf-macro output-block"><div class="panelContent">${storage}</div></div>`,
  )
}

/**
 * Each decision becomes an item of the node and an entry of the fallback list, in the same order.
 * Without arguments both lists are there but empty.
 */
export function editorDecisions(...decisions: string[]): string {
  const items = decisions.map(decision => {
    const attributes = attribute('local-id', '0b1f6c0de5a1') + attribute('state', 'DECIDED')
    return `<ac:adf-node type="decision-item">${attributes}${content(decision)}</ac:adf-node>`
  })
  return extension(
    `<ac:adf-node type="decision-list">${attribute('local-id', '7d20')}${items.join('')}</ac:adf-node>`,
    `<ul class="decision-list">${decisions.map(decision => `<li>${decision}</li>`).join('')}</ul>`,
  )
}

/**
 * An app has no content element: its name stands in the "text" attribute and again as the
 * fallback's paragraph.
 */
export function editorApp(name: string): string {
  const attributes = [
    attribute('extension-key', '23392b90/static/app'),
    attribute('extension-type', 'com.atlassian.ecosystem'),
    attribute('parameters', '<ac:adf-parameter key="guest">no</ac:adf-parameter>'),
    attribute('text', name),
  ]
  return extension(`<ac:adf-node type="extension">${attributes.join('')}</ac:adf-node>`, `<p>${name}</p>`)
}
