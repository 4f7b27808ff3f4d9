/*
 * Checks the written storage in two ways. The first table compares whole strings with toBe, so the
 * order of attributes and the escaping of each character count. The second goes to storage and
 * back through storageToMarkdown, which shows that the two functions agree but not what stands in
 * between.
 */
import { expect, test } from 'vitest'
import { markdownToStorage } from './markdownToStorage'
import { storageToMarkdown } from './storageToMarkdown'

test.each([
  [' \n\n', ''],
  ['a < b & "c" \'d\'\u0002', "<p>a &lt; b &amp; &quot;c&quot; 'd'</p>"],
  ['One\r\ntwo\r\n\r\nthree', '<p>One<br/>two</p><p>three</p>'],
  ['## **Plan** <1>', '<h2><strong>Plan</strong> &lt;1&gt;</h2>'],
  [
    '*a* ~~b~~ `<c>` [d](https://e.example?f&g) [h](i)',
    '<p><em>a</em> <del>b</del> <code>&lt;c&gt;</code> <a href="https://e.example?f&amp;g">d</a> [h](i)</p>',
  ],
  ['- a\n  - b\n1. c\n   d', '<ul><li>a<ul><li>b</li></ul></li></ul><ol><li><p>c</p><p>d</p></li></ol>'],
  ['```\na < b\n\n# c\n```  \nafter', '<pre>a &lt; b\n\n# c</pre><p>after</p>'],
  [
    '```js\na[b[0]]>1\n```',
    '<ac:structured-macro ac:name="code"><ac:parameter ac:name="language">js</ac:parameter><ac:plain-text-body><![CDATA[a[b[0]]]]><![CDATA[>1]]></ac:plain-text-body></ac:structured-macro>',
  ],
  ['> quote\n---', '<blockquote><p>quote</p></blockquote><hr/>'],
  [
    '> **error:** a',
    '<ac:structured-macro ac:name="warning"><ac:rich-text-body><p>a</p></ac:rich-text-body></ac:structured-macro>',
  ],
])('%j becomes %s', (markdown, storage) => {
  expect(markdownToStorage(markdown)).toBe(storage)
})

test.each(['- [x] a **b**\n- [ ] c', '| a | b |\n| --- | --- |\n| **c** | d\\|e |', '1. a\n\n> **tip:** b'])(
  '%s reads as it was written',
  markdown => {
    // The bar in "d\|e" has to come back with its backslash, as a bare one would begin a third
    // cell in that row.
    expect(storageToMarkdown(markdownToStorage(markdown))).toBe(markdown)
  },
)
