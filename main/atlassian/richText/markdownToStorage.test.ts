import { expect, test } from 'vitest'
import { markdownToStorage } from './markdownToStorage'

test.each([
  [' \n\n', ''],
  ['a < b & "c" \'d\'', "<p>a &lt; b &amp; &quot;c&quot; 'd'</p>"],
  ['One\r\ntwo\r\n\r\nthree', '<p>One<br/>two</p><p>three</p>'],
  ['## Plan <1>\n####### no heading', '<h2>Plan &lt;1&gt;</h2><p>####### no heading</p>'],
  ['- a\n  - b\n1. c', '<ul><li>a</li><li>b</li><li>c</li></ul>'],
  ['1. a\n* b\ntext', '<ol><li>a</li><li>b</li></ol><p>text</p>'],
  ['```js\na < b\n\n# c\n```  \nafter', '<pre>a &lt; b\n\n# c</pre><p>after</p>'],
  ['text\n```\nnever closed\n', '<p>text</p><pre>never closed\n</pre>'],
  ['**bold**\n> quote\n---', '<p>**bold**<br/>&gt; quote<br/>---</p>'],
])('%j becomes %s', (markdown, storage) => {
  expect(markdownToStorage(markdown)).toBe(storage)
})
