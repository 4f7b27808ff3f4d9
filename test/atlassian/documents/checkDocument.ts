/*
 * Checks a document against NODE_RULES and throws a Jira refusal at the first fault. checkDocument
 * tests the outer shape, then findFault walks the tree depth first: ownFault judges a node's keys,
 * attributes and marks, and after that its children are compared with what the rule lets it hold.
 * Faults travel up as text with a path such as "comment.content[0]", and undefined means none was
 * found. The length is measured last, on a tree whose shape is already known to be good.
 */
import { jiraRefusal } from '../refusal'
import type { AdfNode } from '../siteData'
import { documentText } from './documentText'
import { NODE_RULES } from './nodeRules'

const MOST_CHARACTERS = 32_767
const NODE_KEYS = ['type', 'attrs', 'content', 'marks', 'text', 'version']
const BESIDE_CODE = ['code', 'link', 'annotation']

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function marksFault(node: AdfNode, allowed: readonly string[]): string | undefined {
  const { marks = [] } = node
  if (!Array.isArray(marks)) return 'marks must be a list'
  const types = marks.map(mark => mark?.type)
  const wrong = types.find(type => !allowed.includes(type))
  if (wrong !== undefined) return `a ${node.type} can't be marked ${wrong}`
  // A Set drops repeats: "strong" given twice makes 2 types but a Set of 1.
  if (new Set(types).size < types.length) return 'the same mark twice'
  if (types.includes('code') && types.some(type => !BESIDE_CODE.includes(type)))
    return 'code with another format'
  const link = marks.find(({ type }) => type === 'link')
  if (link && typeof link.attrs?.href !== 'string') return 'a link without href'
  return undefined
}

function ownFault(node: AdfNode): string | undefined {
  const rule = NODE_RULES[node.type]
  if (!rule) return `there is no node "${node.type}"`
  const unknown = Object.keys(node).find(key => !NODE_KEYS.includes(key))
  if (unknown) return `a node has no "${unknown}"`
  if (node.type === 'text' && (typeof node.text !== 'string' || !node.text)) return 'an empty text'
  if (node.type !== 'text' && node.text !== undefined) return `a ${node.type} has no text of its own`
  const { attrs = {} } = node
  if (!isRecord(attrs)) return 'attrs must be a record'
  const missing = rule.needs?.find(name => attrs[name] === undefined)
  if (missing) return `a ${node.type} needs "${missing}"`
  // Fails when each group lacks something. A media node with an id but neither collection nor url
  // breaks both groups and is refused; with a url alone, the second group is whole and it passes.
  if (rule.needsOneOf?.every(names => names.some(name => attrs[name] === undefined)))
    return `a ${node.type} needs ${rule.needsOneOf.map(names => names.join(' and ')).join(', or ')}`
  for (const [name, value] of Object.entries(attrs)) {
    // An attribute without a check in the rule counts as forbidden, because the optional call
    // gives undefined. Just localId is let through on every kind of node.
    if (name !== 'localId' && !rule.attrs?.[name]?.(value))
      return `a ${node.type} can't have ${name} ${JSON.stringify(value)}`
  }
  return marksFault(node, rule.marks ?? [])
}

/** The first thing in a node that the format forbids, with the way to it. */
function findFault(node: unknown, path: string): string | undefined {
  if (!isRecord(node) || typeof node.type !== 'string') return `${path}: not a node`
  const own = ownFault(node as unknown as AdfNode)
  if (own) return `${path}: ${own}`
  // The lookup can't miss, since ownFault has already refused types without a rule. Where a rule
  // has no "first", the first child is judged by "holds".
  const { holds, least = 0, first = holds, plainBlocks } = NODE_RULES[node.type]!
  const { content = [] } = node
  if (!Array.isArray(content)) return `${path}: content must be a list`
  if (!holds) return 'content' in node ? `${path}: a ${node.type} has no content` : undefined
  if (content.length < least) return `${path}: an empty ${node.type}`
  for (const [index, child] of content.entries()) {
    const place = `${path}.content[${index}]`
    const type = isRecord(child) ? String(child.type) : 'nothing'
    // Index 0 is falsy, so the first child is held against "first" and later ones against "holds":
    // a mediaSingle that starts with a caption is refused, though a caption may follow the media.
    if (!(index ? holds : first)?.includes(type))
      return `${place}: a ${node.type} can't ${index ? 'hold' : 'begin with'} ${type}`
    // Here even an empty list of marks is a fault, while the plainBlocks check below lets an empty
    // list pass.
    if (node.type === 'codeBlock' && isRecord(child) && 'marks' in child) return `${place}: marks inside code`
    if (plainBlocks && isRecord(child) && Array.isArray(child.marks) && child.marks.length)
      return `${place}: a ${type} with marks inside a ${node.type}`
    const fault = findFault(child, place)
    if (fault) return fault
  }
  return undefined
}

/** Refuses what Jira refuses. Jira's own answer doesn't tell what is wrong; the list of requests does. */
export function checkDocument(document: unknown, field: string): asserts document is AdfNode {
  if (
    !isRecord(document) ||
    document.type !== 'doc' ||
    document.version !== 1 ||
    !Array.isArray(document.content)
  ) {
    const text = 'Operation value must be an Atlassian Document (see the Atlassian Document Format)'
    throw jiraRefusal(400, { [field]: text }, `${field} is no document`)
  }
  // This must come before documentText, which calls map() on content and relies on it being a
  // list.
  const fault = findFault(document, field)
  if (fault) throw jiraRefusal(400, 'INVALID_INPUT', fault)
  // Siblings are joined by a space, and it counts: two paragraphs "ab" and "cd" make 5 characters,
  // not 4.
  if (documentText(document as unknown as AdfNode).length > MOST_CHARACTERS) {
    throw jiraRefusal(400, 'CONTENT_LIMIT_EXCEEDED', `${field} has more than ${MOST_CHARACTERS} characters`)
  }
}
