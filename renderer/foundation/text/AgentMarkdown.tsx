import { memo, useContext, useMemo } from 'react'
import { AgentCitationsContext } from './AgentCitationsContext'
import { type MarkdownBlock, parseMarkdownBlocks } from './parseMarkdownBlocks'
import { renderInlineMarkdown } from './renderInlineMarkdown'

/**
 * Every formatted text of the page. An answer that streams in is handed over whole at each piece: parsing it
 * again is cheap, and of its text only what changed is drawn.
 */
export const AgentMarkdown = memo(function AgentMarkdown({ content }: { content: string }) {
  const blocks = useMemo(() => parseMarkdownBlocks(content), [content])
  return (
    <div className="agent-markdown">
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
        <Block key={index} block={block} />
      ))}
    </div>
  )
})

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
    case 'ul':
    case 'ol':
      return (
        <block.type>
          {block.items.map((item, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
            <li key={index}>
              <Inline text={item} />
            </li>
          ))}
        </block.type>
      )
    case 'code':
      return <pre>{block.text}</pre>
    case 'blockquote':
      return (
        <blockquote>
          <Inline text={block.text} />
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
    case 'hr':
      return <hr />
    case 'paragraph':
      return (
        <p>
          <Inline text={block.text} />
        </p>
      )
  }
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
