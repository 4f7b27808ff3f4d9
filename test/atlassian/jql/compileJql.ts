/*
 * Turns a parsed JQL tree into one function that tells whether an issue matches. Names, function
 * calls and dates are resolved once, while compiling, so the test itself mostly compares ids and
 * texts. A leaf goes to one of three tables by its field, for choices, times or words, or to the
 * status categories. Unknown fields and unfit operators are refused here, even if the site has no
 * issues.
 */
import { documentText } from '../documents/documentText'
import { jiraRefusal } from '../refusal'
import type { Call, Site } from '../site'
import type { SiteIssue } from '../siteData'
import { jqlTime } from './jqlTime'
import type { JqlClause, JqlTerm, JqlValue } from './parseJql'

type Matches = (issue: SiteIssue) => boolean

/**
 * A field whose values are picked from a set. Both sides meet in a Set lookup, which is strict:
 * the number 12 does not find the text "12". `find` gets its value in lower case.
 */
interface ChoiceField {
  /** The ids that an issue carries in this field. */
  read(issue: SiteIssue): readonly (string | number | null | undefined)[]
  /** The ids that a query means by a value. A value that nobody knows finds nothing; it is no error. */
  find(site: Site, wanted: string): readonly (string | number)[]
}

/**
 * Only the first side is lowered, so `wanted` must be in lower case already.
 */
const same = (a: string | number, wanted: string) => String(a).toLowerCase() === wanted
/**
 * Returns the ids of all records that fit, as names may repeat. A value can be an id or a name.
 */
const named = (records: readonly { id: string | number; name: string }[], wanted: string) =>
  records.filter(({ id, name }) => same(id, wanted) || same(name, wanted)).map(({ id }) => id)

/**
 * Two users with the same display name are both meant by it.
 */
const person = (read: (issue: SiteIssue) => string | null): ChoiceField => ({
  read: issue => [read(issue)],
  find: ({ users }, wanted) =>
    users
      .filter(user => [user.accountId, user.email, user.displayName].some(text => same(text, wanted)))
      .map(({ accountId }) => accountId),
})

const issueField: ChoiceField = {
  read: ({ id, key }) => [id, key],
  // Undoes the lower case for keys: "abc-12" becomes "ABC-12". A numeric id stays as it is.
  find: (_, wanted) => [wanted.toUpperCase()],
}
const typeField: ChoiceField = {
  read: ({ typeId }) => [typeId],
  // Types belong to projects, so "bug" gathers the ids of that name from all of them.
  find: ({ projects }, wanted) => projects.flatMap(({ issueTypes }) => named(issueTypes, wanted)),
}

const CHOICES: Record<string, ChoiceField> = {
  project: {
    read: ({ projectKey }) => [projectKey],
    find: ({ projects }, wanted) => {
      const found = projects.filter(({ id, key, name }) => [id, key, name].some(text => same(text, wanted)))
      // Unlike the other fields, an unknown project is an error. A closed or hidden one gets the
      // same answer, so the message does not tell them apart.
      if (!found.length || found.some(({ closed, hidden }) => closed || hidden))
        throw jiraRefusal(400, `The value '${wanted}' does not exist for the field 'project'.`)
      return found.map(({ key }) => key)
    },
  },
  key: issueField,
  issuekey: issueField,
  issue: issueField,
  id: issueField,
  status: { read: ({ statusId }) => [statusId], find: ({ statuses }, wanted) => named(statuses, wanted) },
  priority: {
    read: ({ priorityId }) => [priorityId],
    find: ({ priorities }, wanted) => named(priorities, wanted),
  },
  type: typeField,
  issuetype: typeField,
  labels: { read: ({ labels }) => labels, find: (_, wanted) => [wanted] },
  sprint: { read: ({ sprintIds }) => sprintIds, find: ({ sprints }, wanted) => named(sprints, wanted) },
  parent: { read: ({ parentKey }) => [parentKey], find: (_, wanted) => [wanted.toUpperCase()] },
  assignee: person(({ assigneeId }) => assigneeId),
  reporter: person(({ reporterId }) => reporterId),
  creator: person(({ reporterId }) => reporterId),
}

/**
 * These times are compared as text, which works because UTC times in one ISO format sort by time.
 */
const TIMES: Record<string, (issue: SiteIssue) => string> = {
  created: ({ created }) => created,
  createddate: ({ created }) => created,
  updated: ({ updated }) => updated,
  updateddate: ({ updated }) => updated,
}

const TEXTS: Record<string, (issue: SiteIssue) => string> = {
  summary: ({ summary }) => summary,
  description: ({ description }) => documentText(description),
  comment: ({ comments }) => comments.map(({ body }) => documentText(body)).join(' '),
  // The other readers are looked up when an issue is read, as TEXTS does not exist yet while it is
  // being built. The spaces keep words of neighbouring texts apart.
  text: issue => [TEXTS.summary, TEXTS.description, TEXTS.comment].map(read => read?.(issue)).join(' '),
}

const isEmpty = (value: JqlValue) => 'text' in value && /^(empty|null)$/i.test(value.text)

function callIds({ site, caller }: Call, { call }: { call: string }): readonly (string | number)[] {
  // Without a caller the list is empty, so "assignee = currentUser()" finds nothing and is no
  // error.
  if (call === 'currentuser') return caller ? [caller.accountId] : []
  // The parser has lowered the name: "openSprints()" arrives as "opensprints", gives "open", and
  // selects the sprints in state "active".
  const [, state] = /^(open|closed|future)sprints$/.exec(call) ?? []
  if (!state) throw jiraRefusal(400, `Unable to find JQL function '${call}()'.`)
  const wanted = state === 'open' ? 'active' : state
  return site.sprints.filter(sprint => sprint.state === wanted).map(({ id }) => id)
}

function choiceTerm(call: Call, field: ChoiceField, { operator, values }: JqlTerm): Matches {
  const ids = new Set<unknown>()
  // Emptiness is kept apart from the ids, because an issue without a value holds no id to look up.
  // "assignee in (ann, empty)" sets both.
  let empty = false
  for (const value of values) {
    if (isEmpty(value)) {
      empty = true
      continue
    }
    const found = 'call' in value ? callIds(call, value) : field.find(call.site, value.text.toLowerCase())
    for (const id of found) ids.add(id)
  }
  const wanted = operator === '=' || operator === 'in'
  return issue => {
    const held = field.read(issue)
    const blank = held.length === 0 || held[0] === null || held[0] === undefined
    // As in Jira, "not x" leaves out what has no value at all.
    if (blank) return wanted && empty
    // With labels a and b, "labels = a" gives true === true and matches, while "labels != a" gives
    // true === false and does not. For "!= empty" the set has no ids, so any issue with a value
    // matches.
    return held.some(id => ids.has(id)) === wanted
  }
}

function timeTerm({ site, caller }: Call, read: (issue: SiteIssue) => string, term: JqlTerm): Matches {
  // Worked out once, so "now()" is the same instant for all issues of a search. The parser gives
  // each term at least one value.
  const bound = jqlTime(term.values[0]!, site.now(), caller?.timeZone ?? 'UTC')
  const compare: Record<string, Matches> = {
    '<': issue => read(issue) < bound,
    '<=': issue => read(issue) <= bound,
    '>': issue => read(issue) > bound,
    '>=': issue => read(issue) >= bound,
    '=': issue => read(issue) === bound,
  }
  // "!=", "in" and "~" are not in the table and end in a refusal.
  return compare[term.operator] ?? refuseOperator(term)
}

function textTerm(read: (issue: SiteIssue) => string, term: JqlTerm): Matches {
  const [value] = term.values
  // Punctuation splits words: "log-in page" becomes log, in and page.
  const words = value && 'text' in value ? (value.text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []) : []
  if (term.operator !== '~' && term.operator !== '!~') return refuseOperator(term)
  const wanted = term.operator === '~'
  return issue => {
    const text = read(issue).toLowerCase()
    // The words may stand in any order and inside longer ones, so "log" finds "login". Without any
    // words `every` is true, and "~" then matches all issues.
    return words.every(word => text.includes(word)) === wanted
  }
}

/**
 * It throws and never returns, which lets callers use it where a Matches is expected.
 */
function refuseOperator({ field, operator }: JqlTerm): never {
  throw jiraRefusal(400, `The operator '${operator}' is not supported by the '${field}' field.`)
}

function compileTerm(call: Call, term: JqlTerm): Matches {
  const { field, operator } = term
  // The custom field is another name for sprint. Refusals still use the name from the query.
  const name = field === 'cf[10020]' ? 'sprint' : field
  const choice = CHOICES[name]
  if (choice)
    return /^(=|!=|in|not in)$/.test(operator) ? choiceTerm(call, choice, term) : refuseOperator(term)
  if (TIMES[name]) return timeTerm(call, TIMES[name], term)
  if (TEXTS[name]) return textTerm(TEXTS[name], term)
  if (name === 'statuscategory' || name === 'resolution') return categoryTerm(call.site, term)
  throw jiraRefusal(400, `Field '${field}' does not exist or you do not have permission to view it.`)
}

/** "statusCategory = Done" and "resolution = Unresolved": both are told from the status here. */
function categoryTerm({ statuses }: Site, { operator, values }: JqlTerm): Matches {
  const names = { new: ['new', 'to do'], indeterminate: ['indeterminate', 'in progress'], done: ['done'] }
  const texts = values.map(value => ('text' in value ? value.text.toLowerCase() : ''))
  // These words mean "not done yet", so every status outside the category "done" is taken.
  // "resolution != Unresolved" then leaves the done ones.
  const open = texts.some(text => ['unresolved', 'empty', 'null'].includes(text))
  const ids = new Set(
    statuses
      .filter(({ category }) =>
        open ? category !== 'done' : names[category].some(name => texts.includes(name)),
      )
      .map(({ id }) => id),
  )
  const wanted = operator === '=' || operator === 'in'
  return ({ statusId }) => ids.has(statusId) === wanted
}

/**
 * Works down the tree and compiles all parts before it returns, so an error in one branch of an
 * "or" shows even when the other branch would match.
 */
export function compileJql(call: Call, clause: JqlClause): Matches {
  if ('all' in clause) {
    const parts = clause.all.map(part => compileJql(call, part))
    return issue => parts.every(matches => matches(issue))
  }
  if ('any' in clause) {
    const parts = clause.any.map(part => compileJql(call, part))
    return issue => parts.some(matches => matches(issue))
  }
  // A plain reversal, which differs from "!=": "not assignee = ann" includes unassigned issues,
  // but "assignee != ann" leaves them out.
  if ('not' in clause) {
    const matches = compileJql(call, clause.not)
    return issue => !matches(issue)
  }
  return compileTerm(call, clause)
}
