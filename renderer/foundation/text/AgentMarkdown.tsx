import { memo, useContext, useMemo } from 'react'
import { type MarkdownBlock, parseMarkdownBlocks } from '../../../shared/text/parseMarkdownBlocks'
import { AgentCitationsContext } from './AgentCitationsContext'
import { renderInlineMarkdown } from './renderInlineMarkdown'

/**
 * Every formatted text of the page. An answer that streams in is handed over whole at each piece: parsing it
 * again is cheap, and of its text only what changed is drawn.
 */
export const AgentMarkdown = memo(function AgentMarkdown({ content }: { content: string }) {
  const blocks = useMemo(() => parseMarkdownBlocks(content), [content])
  return (
    <div className="agent-markdown">
      <Blocks blocks={blocks} />
    </div>
  )
})

function Blocks({ blocks }: { blocks: readonly MarkdownBlock[] }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
  return blocks.map((block, index) => <Block key={index} block={block} />)
}

function Block({ block }: { block: MarkdownBlock }) {
  switch (block.type) {
    case 'heading': {
      const Heading = (['h3', 'h4', 'h5'] as const)[block.level - 1] ?? 'h6'
      return (
        <Heading>
          <Inline text={block.text} />
        </Heading>
      )
    }
    case 'bullets':
      return (
        <ul>
          <Items items={block.items} />
        </ul>
      )
    case 'numbers':
      return (
        <ol start={block.start}>
          <Items items={block.items} />
        </ol>
      )
    case 'tasks':
      return (
        <ul className="agent-markdown__tasks">
          {block.items.map(({ isDone, blocks }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
            <li key={index}>
              <input type="checkbox" className="qm-check" aria-label="Done" checked={isDone} disabled />
              <div>
                <Item blocks={blocks} />
              </div>
            </li>
          ))}
        </ul>
      )
    case 'code':
      return <pre>{block.text}</pre>
    case 'quote':
      return (
        <blockquote data-panel={block.panel}>
          <Blocks blocks={block.panel ? withTitle(block.panel, block.blocks) : block.blocks} />
        </blockquote>
      )
    case 'table':
      return (
        <div className="agent-markdown__table-wrap qm-scroll">
          <table>
            <thead>
              <Row cells={block.header} as="th" />
            </thead>
            <tbody>
              {block.rows.map((cells, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
                <Row key={index} cells={cells} as="td" />
              ))}
            </tbody>
          </table>
        </div>
      )
    case 'rule':
      return <hr />
    case 'paragraph':
      return (
        <p>
          <Inline text={block.text} />
        </p>
      )
  }
}

function withTitle(panel: string, blocks: readonly MarkdownBlock[]): MarkdownBlock[] {
  const title = `**${panel[0]!.toUpperCase()}${panel.slice(1)}:**`
  const [first, ...others] = blocks
  if (first?.type !== 'paragraph') return [{ type: 'paragraph', text: title }, ...blocks]
  return [{ type: 'paragraph', text: `${title} ${first.text}` }, ...others]
}

function Items({ items }: { items: readonly MarkdownBlock[][] }) {
  return items.map((blocks, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
    <li key={index}>
      <Item blocks={blocks} />
    </li>
  ))
}

/** An item's own text stands beside its marker, without a paragraph around it. */
function Item({ blocks: [first, ...others] }: { blocks: readonly MarkdownBlock[] }) {
  return (
    <>
      {first && (first.type === 'paragraph' ? <Inline text={first.text} /> : <Block block={first} />)}
      <Blocks blocks={others} />
    </>
  )
}

function Row({ cells, as: Cell }: { cells: string[]; as: 'th' | 'td' }) {
  return (
    <tr>
      {cells.map((cell, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
        <Cell key={index}>
          <Inline text={cell} />
        </Cell>
      ))}
    </tr>
  )
}

const Inline = memo(function Inline({ text }: { text: string }) {
  return renderInlineMarkdown(text, '', useContext(AgentCitationsContext))
})
