/*
 * Checks the whole way from storage markup to markdown by comparing exact strings, blanks and line
 * ends included. The small builders below put together the markup of macros, parameters, bodies
 * and tasks, and the table of cases feeds each piece through storageToMarkdown with a lookup that
 * knows one person. A last test feeds in very deep, long or wide markup, where the point is that
 * the call returns at all and that its result stays small.
 */
import { expect, test } from 'vitest'
import { editorApp, editorDecisions, editorPanel } from '../../../test/atlassian/confluence/editorNodes'
import { storageToMarkdown } from './storageToMarkdown'

/**
 * The name goes into the attribute by which the writers choose a form, and nothing inside makes a
 * macro without parameters or body, such as toc.
 */
const macro = (name: string, inside = '') =>
  `<ac:structured-macro ac:name="${name}" ac:schema-version="1">${inside}</ac:structured-macro>`
/**
 * The value is put in as markup and not escaped, so it can hold an element, as viewFile needs, but
 * a bare ampersand has to come as an entity.
 */
const parameter = (name: string, value: string) => `<ac:parameter ac:name="${name}">${value}</ac:parameter>`
const body = (inside: string) => `<ac:rich-text-body>${inside}</ac:rich-text-body>`
/**
 * The attachment lies inside a parameter, one level deeper than in a link, which is the second
 * place that attachedFile looks at. The height shows that a parameter without a file does no harm
 * to the search.
 */
const viewFile = (name: string) =>
  macro(
    'view-file',
    parameter('name', `<ri:attachment ri:filename="${name}" />`) + parameter('height', '250'),
  )
/**
 * Every task has the same id, as the task writer reads the status and the body only. The inside
 * may hold another task list, which is how tasks under tasks are built.
 */
const task = (status: string, inside: string) =>
  `<ac:task><ac:task-id>1</ac:task-id><ac:task-status>${status}</ac:task-status><ac:task-body>${inside}</ac:task-body></ac:task>`

// Each case has its name, the storage markup and the markdown. A few results are less plain than
// they look. A list that starts at 5 is still counted from 1, by the place of its items. A short
// table row is filled up with empty cells, and a bar in a cell gets a backslash. Entities are read
// once, so an escaped "&lt;" stays "&lt;", while in CDATA they are not read at all. The number
// 1114112 is one above the highest Unicode code point, so that entity stays as written, like an
// unknown name.
test.each([
  ['nothing for blank input', ' \n ', ''],
  ['paragraphs, however many empty ones between', '<p>One</p><p /><p> </p><p></p><p>Two</p>', 'One\n\nTwo'],
  ['headings and rules', '<h1>Plan</h1><hr/><h6>Notes</h6>', '# Plan\n\n---\n\n###### Notes'],
  ['line breaks', '<p>One<br/>two</p>', 'One\ntwo'],
  [
    'inline marks',
    '<p><strong>a</strong> <b>b</b> <em>c</em> <i>d</i> <code>e</code> <s>f</s> <del>g</del> <u>h</u><sub>i</sub></p>',
    '**a** **b** *c* *d* `e` ~~f~~ ~~g~~ hi',
  ],
  [
    'white space that separates words, outside the marks',
    '<p> <span>deploy </span><strong>to </strong>production<em> </em>on<a href="https://a.example"> Monday </a>only </p>',
    'deploy **to** production on [Monday](https://a.example) only',
  ],
  ['a break at the end of a mark', '<p><strong>Title<br/></strong>text</p>', '**Title**\ntext'],
  [
    'links',
    '<p><a href="https://a.example/?x=1&amp;y=2">site</a> <a href="https://b.example"></a> <a>none</a></p>',
    '[site](https://a.example/?x=1&y=2) [https://b.example](https://b.example) none',
  ],
  [
    'links to pages and people',
    '<p>See <ac:link><ri:page ri:space-key="ENG" ri:content-title="Release plan" /></ac:link>, <ac:link ac:anchor="top"><ri:page ri:content-title="Home" /><ac:plain-text-link-body><![CDATA[the <home> ]]></ac:plain-text-link-body></ac:link>page, <ac:link><ri:user ri:account-id="5b10" /></ac:link> and <ac:link><ri:user ri:account-id="gone" /></ac:link></p>',
    'See [[Release plan]], the <home> page, @Mia and @unknown',
  ],
  [
    'emoticons, dates and images',
    '<p><ac:emoticon ac:name="tick" /> <ac:emoticon ac:name="blue-star" ac:emoji-fallback="🚀" /> <time datetime="2026-05-04" /> <img src="a.png" alt="Chart" /> <img src="b.png" /></p><ac:image ac:width="200"><ri:attachment ri:filename="a.png" /></ac:image><p>x<ac:image><ri:attachment ri:filename="a.png" /></ac:image></p>',
    'tick 🚀 2026-05-04 [image: Chart] [image]\n\n[image]\n\nx',
  ],
  [
    'attached files by their names, and what is said of an image',
    `<p>See <ac:link><ri:attachment ri:filename="Plan.pdf" /></ac:link> and ${viewFile('a &amp; b.xlsx')}</p>${viewFile('c.docx')}<ac:image><ri:attachment ri:filename="d.png" /><ac:caption><p>Growth in <strong>May</strong></p></ac:caption></ac:image>`,
    'See [attachment: Plan.pdf] and [attachment: a & b.xlsx]\n\n[attachment: c.docx]\n\n[image]\n\nGrowth in **May**',
  ],
  [
    'lists inside lists, counted from 1',
    '<ol start="5"><li><p>One</p><ul><li>a</li><li>b<ol><li>c</li></ol></li></ul></li><li>Two</li><li /></ol>',
    '1. One\n  - a\n  - b\n    1. c\n2. Two\n3.',
  ],
  [
    'tasks',
    `<ac:task-list>${task('complete', '<span>Ship</span> it')}${task('incomplete', 'Rest')}</ac:task-list>`,
    '- [x] Ship it\n- [ ] Rest',
  ],
  [
    'tasks under tasks',
    `<ac:task-list>${task('complete', `a<ac:task-list>${task('incomplete', 'b')}</ac:task-list>`)}<ac:task-list>${task('incomplete', 'c')}</ac:task-list></ac:task-list>`,
    '- [x] a\n  - [ ] b\n  - [ ] c',
  ],
  [
    'tables with short rows, breaks and bars',
    '<table><colgroup><col /></colgroup><tbody><tr><th><p>Key</p></th><th>Value</th></tr><tr><td><p>a|b</p></td></tr><tr><td>c</td><td><p>1<br/>2</p><p>3</p></td></tr></tbody></table>',
    '| Key | Value |\n| --- | --- |\n| a\\|b |  |\n| c | 1 2 3 |',
  ],
  ['quotes', '<blockquote><p>One</p><p>two</p></blockquote>', '> One\n> \n> two'],
  ['preformatted text as it is', '<pre>a  b\n  c &lt; d</pre>', '```\na  b\n  c < d\n```'],
  [
    'code, its entities unread',
    macro(
      'code',
      `${parameter('language', 'java')}<ac:plain-text-body><![CDATA[if (a &amp;&lt; b) {\n  c\n}]]></ac:plain-text-body>`,
    ),
    '```java\nif (a &amp;&lt; b) {\n  c\n}\n```',
  ],
  [
    'panels with and without a title',
    macro('info', parameter('title', 'Mind') + body('<p>One</p><p>two</p>')) + macro('tip', body('<p>x</p>')),
    '> **Mind:** One\n> \n> two\n\n> **tip:** x',
  ],
  [
    'other macros by their name',
    macro('toc') +
      macro('status', parameter('title', 'DONE')) +
      macro('expand', parameter('title', 'More') + body('<p>x</p>')),
    '[macro: toc]\n\n[macro: status — DONE]\n\n[macro: expand — More]\n\nx',
  ],
  [
    'macros in a line by what people see of them',
    `<p>Is ${macro('status', parameter('title', 'DONE') + parameter('colour', 'Green'))}, see ${macro('jira', parameter('server', 'Jira') + parameter('key', 'QM-7'))} ${macro('anchor', parameter('', 'top'))}and ${macro('excerpt', parameter('hidden', 'true') + body('<p>this</p>'))}.</p>`,
    'Is [DONE], see QM-7 and this.',
  ],
  [
    'all that belongs to an item under it',
    `<ul><li><p>a</p><p>b</p>${macro('code', '<ac:plain-text-body><![CDATA[c\n\nd]]></ac:plain-text-body>')}</li><li>e <b>f</b><p>g</p></li></ul>`,
    '- a\n  b\n  ```\n  c\n\n  d\n  ```\n- e **f**\n  g',
  ],
  ['no asterisks within a word', '<p>a<em>b</em>c <em>d</em></p>', 'abc *d*'],
  [
    'layouts',
    '<ac:layout><ac:layout-section ac:type="two_equal"><ac:layout-cell><p>Left</p></ac:layout-cell><ac:layout-cell><p>Right</p></ac:layout-cell></ac:layout-section></ac:layout>',
    'Left\n\nRight',
  ],
  [
    'entities, each once',
    '<p>&amp;lt; &lt;b&gt; &quot;&#39;&#8212;&nbsp;M&uuml;nchen &mdash; &#x2014; &#1114112; &none;</p>',
    '&lt; <b> "\'— München — — &#1114112; &none;',
  ],
  [
    'what stands without a paragraph as one, with its marks and links',
    `<div><p>One</p><p>Two</p><ul><li>a</li><li>b</li></ul>c <b>d</b></div><table><tr><td>See <ac:link><ri:page ri:content-title="Plan" /></ac:link> by <ac:link><ri:user ri:account-id="5b10" /></ac:link> <ac:emoticon ac:name="tick" /> <time datetime="2026-05-04" /></td><td><a href="https://a.example">site</a> is ${macro('status', parameter('title', 'UP'))}</td></tr></table><span><p>e</p><p>f</p></span>`,
    'One\n\nTwo\n\n- a\n- b\n\nc **d**\n\n| See [[Plan]] by @Mia tick 2026-05-04 | [site](https://a.example) is [UP] |\n| --- | --- |\n\ne\n\nf',
  ],
  [
    'panels, decisions and apps of the present editor, each once',
    editorPanel('note', '<p>Call the on-call first.</p>') +
      editorPanel('custom', '<p>Mind</p><ul><li>this</li></ul>') +
      editorDecisions('Ship <strong>weekly</strong>', 'Rest') +
      editorApp('Roadmap') +
      `<p>Now ${editorApp('Clock')}<ac:placeholder>Say when</ac:placeholder></p>`,
    '> **note:** Call the on-call first.\n\n> **panel:** Mind\n> \n> - this\n\n- (decision) Ship **weekly**\n- (decision) Rest\n\n[macro: Roadmap]\n\nNow [macro: Clock]',
  ],
  ['tags in any case and comments', '<P>One</p><!-- <p>not this</p> --><p>two</P>', 'One\n\ntwo'],
  ['stray and missing closing tags', '</em><p>One <b>two</p></b><p>three <', 'One **two**\n\nthree <'],
  ['text without any markup', 'One\n two', 'One two'],
  ['code that never ends', '<p>a</p><![CDATA[b <c>', 'a\n\nb <c>'],
])('writes %s', (_, storage, markdown) => {
  expect(storageToMarkdown(storage, id => (id === '5b10' ? 'Mia' : undefined))).toBe(markdown)
})

// The writers call themselves for each level of the tree, and 50,000 levels are more than a usual
// call stack holds. These cases pass only if such nesting is cut down before it is written.
test('a page of unclosed or endless markup is read without harm', () => {
  const times = 50_000
  // The paragraph behind the nest proves that reading goes on properly after it: it must stand as
  // a block of its own and not run on from the deep text.
  expect(storageToMarkdown(`${'<div>'.repeat(times)}deep${'</div>'.repeat(times)}<p>after</p>`)).toBe(
    'deep\n\nafter',
  )
  // Here no opened tag is closed and no closing tag was opened, so neither kind may leave a trace
  // beside the text.
  expect(storageToMarkdown(`${'<span>'.repeat(times)}x${'</i>'.repeat(times)}`)).toBe('x')
  // One attribute name of 50,000 letters makes the reading of attributes slow if it starts over at
  // each letter. Without an href, only the text of the link remains.
  expect(storageToMarkdown(`<a ${'a'.repeat(times)}>x</a>`)).toBe('x')
  // The first row has 50,000 cells, and 50,000 rows of one cell follow. Filling up all of them to
  // the width of the first would take 50,000 times 50,000 cells, which is 2.5 billion, so the
  // length is compared with that of the input instead of an exact text.
  const table = `<table><tr>${'<td/>'.repeat(times)}</tr>${'<tr><td>a</td></tr>'.repeat(times)}</table>`
  expect(storageToMarkdown(table).length).toBeLessThan(table.length)
})
