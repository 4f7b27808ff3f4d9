/**
 * Holds the table that decides which nodes a document may have, keyed by node type; checkDocument
 * looks each node up here and refuses a type without an entry. Children, attributes and marks that
 * a rule doesn't list are refused, not ignored. Attributes are judged by small predicates, which
 * run just on those present, so a required one must be named separately. The lists of kinds build
 * on one another: a kind added to SIMPLE is also let into cells, panels, list items, quotes and
 * the document itself.
 */
type Check = (value: unknown) => boolean

/**
 * The fields are independent limits, and checkDocument reads an absent one as nothing allowed for
 * holds, attrs and marks, but as nothing demanded for least, needs and needsOneOf.
 */
export interface NodeRule {
  /** The kinds of node it may hold; it has no content at all when absent. */
  holds?: readonly string[]
  /**
   * The smallest number of children, 0 when absent. It is read only together with "holds".
   */
  least?: number
  /** Kinds that its first child may be, where that is narrower. */
  first?: readonly string[]
  /**
   * The check for each attribute that may appear. localId needs no entry, since checkDocument
   * accepts it on any node.
   */
  attrs?: Record<string, Check>
  /**
   * Attributes that must not be undefined. A name may stand here without a check in attrs only if
   * it is localId, as in taskList; any other would be demanded and then refused.
   */
  needs?: readonly string[]
  /** Sets of attributes, of which a node needs at least one whole. */
  needsOneOf?: readonly (readonly string[])[]
  /** Its paragraphs, headings and code carry no marks of their own, such as an alignment. */
  plainBlocks?: boolean
  marks?: readonly string[]
}

const text: Check = value => typeof value === 'string'
/**
 * Unlike "text", this turns away the empty string, so an attribute can't be present and blank.
 */
const filled: Check = value => typeof value === 'string' && value !== ''
const number: Check = value => typeof value === 'number'
const flag: Check = value => typeof value === 'boolean'
/**
 * Accepts every value, yet the entry is still needed, because an attribute without a check is
 * refused.
 */
const any: Check = () => true
/**
 * Compares without converting: a heading level of 2 passes, "2" doesn't.
 */
const oneOf =
  (...values: unknown[]): Check =>
  value =>
    values.includes(value)

const INLINE = [
  'text',
  'hardBreak',
  'mention',
  'emoji',
  'date',
  'status',
  'inlineCard',
  'placeholder',
  'mediaInline',
  'inlineExtension',
]
const LISTS = ['bulletList', 'orderedList']
const MEDIA = ['mediaSingle', 'mediaGroup']
const CARDS = ['blockCard', 'embedCard']
const TASKS = ['taskList', 'decisionList']
const SIMPLE = ['paragraph', ...LISTS, 'codeBlock', ...MEDIA, 'extension']
/**
 * Cells, expands and bodied extensions share this list. It has no "table", so a table can't lie
 * directly in a cell; expand adds that kind for itself.
 */
const IN_CELLS = [...SIMPLE, 'heading', 'rule', 'panel', 'blockquote', ...TASKS, ...CARDS, 'nestedExpand']
/**
 * The top level takes what cells take except nestedExpand, which is therefore found only inside
 * other nodes.
 */
const BLOCKS = [...IN_CELLS.filter(kind => kind !== 'nestedExpand'), 'table', 'expand', 'bodiedExtension']

/**
 * Header and ordinary cells share this one object, so a change here affects both. An empty cell is
 * refused: it needs at least one block, such as a paragraph.
 */
const CELL: NodeRule = {
  holds: IN_CELLS,
  least: 1,
  attrs: { colspan: number, rowspan: number, colwidth: Array.isArray, background: text },
}
const CARD_ATTRS = {
  url: text,
  data: any,
  datasource: any,
  width: number,
  layout: text,
  originalWidth: number,
  originalHeight: number,
}
/**
 * Three groups of one name each, so any one of these attributes is enough for a card.
 */
const CARD_SOURCES = [['url'], ['data'], ['datasource']]
const EXTENSION_ATTRS = { extensionKey: filled, extensionType: filled, parameters: any, text, layout: text }
/**
 * Without "holds", a node of this kind is refused if it has a content key at all, even an empty
 * list. bodiedExtension spreads these rules and adds the content.
 */
const EXTENSION = { attrs: EXTENSION_ATTRS, needs: ['extensionKey', 'extensionType'] }

/** What each kind of node may hold and carry. Jira refuses a whole document for one node outside of this. */
export const NODE_RULES: Record<string, NodeRule> = {
  doc: { holds: BLOCKS },
  paragraph: { holds: INLINE, marks: ['alignment', 'indentation'] },
  heading: {
    holds: INLINE,
    attrs: { level: oneOf(1, 2, 3, 4, 5, 6) },
    needs: ['level'],
    marks: ['alignment', 'indentation'],
  },
  blockquote: { holds: SIMPLE, least: 1, plainBlocks: true },
  bulletList: { holds: ['listItem'], least: 1 },
  orderedList: {
    holds: ['listItem'],
    least: 1,
    attrs: { order: value => number(value) && Number(value) >= 0 },
  },
  listItem: {
    holds: [...SIMPLE.filter(kind => kind !== 'mediaGroup'), 'taskList'],
    least: 1,
    plainBlocks: true,
    first: ['paragraph', 'codeBlock', 'mediaSingle', 'extension'],
  },
  codeBlock: { holds: ['text'], attrs: { language: text, uniqueId: text }, marks: ['breakout'] },
  rule: {},
  panel: {
    holds: [...SIMPLE, 'heading', 'rule', ...TASKS, 'blockCard'],
    least: 1,
    plainBlocks: true,
    attrs: {
      panelType: oneOf('info', 'note', 'tip', 'warning', 'error', 'success', 'custom'),
      panelIcon: text,
      panelIconId: text,
      panelIconText: text,
      panelColor: text,
    },
    needs: ['panelType'],
  },
  expand: { holds: [...IN_CELLS, 'table'], least: 1, attrs: { title: text }, marks: ['breakout'] },
  nestedExpand: {
    holds: [...SIMPLE, 'heading', 'rule', 'panel', 'blockquote', ...TASKS],
    least: 1,
    attrs: { title: text },
  },
  table: {
    holds: ['tableRow'],
    least: 1,
    attrs: { isNumberColumnEnabled: flag, layout: text, width: number, displayMode: text },
  },
  tableRow: { holds: ['tableCell', 'tableHeader'] },
  tableCell: CELL,
  tableHeader: CELL,
  taskList: { holds: ['taskItem', 'taskList'], least: 1, first: ['taskItem'], needs: ['localId'] },
  taskItem: { holds: INLINE, attrs: { state: oneOf('TODO', 'DONE') }, needs: ['localId', 'state'] },
  decisionList: { holds: ['decisionItem'], least: 1, needs: ['localId'] },
  decisionItem: { holds: INLINE, attrs: { state: text }, needs: ['localId', 'state'] },
  mediaSingle: {
    holds: ['media', 'caption'],
    least: 1,
    first: ['media'],
    attrs: { layout: text, width: number, widthType: oneOf('percentage', 'pixel') },
    marks: ['link'],
  },
  mediaGroup: { holds: ['media'], least: 1 },
  media: {
    attrs: {
      type: oneOf('file', 'link', 'external'),
      id: filled,
      url: filled,
      collection: text,
      alt: text,
      width: number,
      height: number,
      occurrenceKey: text,
    },
    needs: ['type'],
    needsOneOf: [['id', 'collection'], ['url']],
    marks: ['link', 'annotation', 'border'],
  },
  mediaInline: {
    attrs: { type: text, id: filled, collection: text, alt: text, width: number, height: number, data: any },
    needs: ['id', 'collection'],
  },
  caption: { holds: INLINE },
  blockCard: { attrs: CARD_ATTRS, needsOneOf: CARD_SOURCES },
  embedCard: { attrs: CARD_ATTRS, needs: ['url', 'layout'] },
  inlineCard: { attrs: CARD_ATTRS, needsOneOf: CARD_SOURCES },
  extension: EXTENSION,
  inlineExtension: EXTENSION,
  bodiedExtension: { ...EXTENSION, holds: IN_CELLS, least: 1 },
  text: {
    marks: [
      'strong',
      'em',
      'code',
      'strike',
      'underline',
      'link',
      'subsup',
      'textColor',
      'backgroundColor',
      'annotation',
    ],
  },
  hardBreak: { attrs: { text: oneOf('\n') } },
  mention: { attrs: { id: text, text, accessLevel: text, userType: text }, needs: ['id'] },
  emoji: { attrs: { shortName: text, id: text, text }, needs: ['shortName'] },
  date: { attrs: { timestamp: filled }, needs: ['timestamp'] },
  status: {
    attrs: { text: filled, color: oneOf('neutral', 'purple', 'blue', 'red', 'yellow', 'green'), style: text },
    needs: ['text', 'color'],
  },
  placeholder: { attrs: { text }, needs: ['text'] },
}
