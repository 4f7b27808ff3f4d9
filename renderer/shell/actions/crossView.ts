/*
 * Carries a wish from one screen to another by writing it into the store: a request object with a
 * fresh nonce, together with the view, drawer or rail change that makes the target visible. The
 * take actions clear a request afterwards. Work that waits for the bridge first gets a settle
 * function for the workspace shown at that moment, and later writes through it, so an answer that
 * comes after a switch changes nothing. Links that find nothing share one remembered notice, which
 * the next lookup by key or sha removes.
 */
import type { BrainstormResourceType } from '../../../shared/assistant/brainstorm'
import type { DocSummary } from '../../../shared/confluence/confluence'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { Person, Ticket } from '../../../shared/jira/jiraTickets'
import { cutText } from '../../../shared/text/cutText'
import type { AgentAskRequest } from '../../assistant/rail/AgentAskRequest'
import type { CommitInspection } from '../../development/commits/useCommitInspection'
import type { CodeOpenRequest, CodeTab } from '../../development/DevelopmentView'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import type { AppState } from '../state/appState'
import type { AppStore } from '../state/appStore'
import { activeJiraSpaceId, activeWorkspaceId, scopedTickets } from '../state/derive'
import { readLists } from '../state/workspaceLists'
import type { docActions } from './docs'
import { showFailure } from './notices'
import type { scopeActions } from './scope'
import type { ticketActions } from './tickets'

/**
 * Derived from the action factories themselves, so a changed signature there is reported here by
 * the type checker. These are type imports and load none of those modules at run time.
 */
type Screens = Pick<ReturnType<typeof ticketActions>, 'openTicketDetail'> &
  Pick<ReturnType<typeof scopeActions>, 'setActiveJiraSpace'> &
  Pick<ReturnType<typeof docActions>, 'selectDoc'>

/** Tells a request from the one before it, even when both ask the same. */
function createNonce(): number {
  // Two requests within one millisecond get the same time, so the random fraction has to tell them
  // apart.
  return Date.now() + Math.random()
}

/**
 * Returns the tickets of the space that holds the most of them, in their given order, or an empty
 * array for no tickets. With one ticket in p2 and two in p3 it returns the two of p3.
 */
function mostInOneSpace(tickets: readonly Ticket[]): Ticket[] {
  const spaces = new Map<string, Ticket[]>()
  for (const ticket of tickets)
    spaces.set(ticket.projectId, [...(spaces.get(ticket.projectId) ?? []), ticket])
  // The sort is stable and a Map keeps insertion order, so on a tie the space met first wins.
  return [...spaces.values()].sort((a, b) => b.length - a.length)[0] ?? []
}

/** What one screen asks of another goes through here: none of them knows the others. */
export const crossViewActions = (
  store: AppStore,
  { openTicketDetail, setActiveJiraSpace, selectDoc }: Screens,
) => {
  const { get, set, forThisWorkspace, bridge } = store

  // Unless the request carries send, the question is only put before the user. The nonce is added
  // here, so callers can't reuse an old one.
  function askAgent(request: Omit<AgentAskRequest, 'nonce'>) {
    set({
      agentRailOpen: true,
      agentRailCalled: true,
      agentAskRequest: { ...request, nonce: createNonce() },
    })
  }

  // The request is replaced as a whole: a search or author from an earlier one doesn't linger when
  // the next leaves it out.
  function openCode(tab: CodeTab, request: Omit<CodeOpenRequest, 'tab' | 'nonce'> = {}) {
    set({
      activeView: 'code',
      // The drawer of the ticket that led here would cover the commit.
      ticketDrawerOpen: false,
      activeCodeTab: tab,
      codeOpenRequest: { ...request, tab, nonce: createNonce() },
    })
  }

  function openBrainstorm(sessionId: string) {
    set({
      brainstormOpenRequest: { sessionId, nonce: createNonce() },
      activeView: 'brainstorm',
      ticketDrawerOpen: false,
    })
  }

  /** Stops at the first step that fails; a session without its resource is listed later. */
  async function brainstormFromResource(
    resourceType: BrainstormResourceType,
    resourceId: string,
    name: string,
  ) {
    // Both are taken before the first await, while the workspace the user started from is still
    // shown. The three calls below all go through the same object.
    const settle = forThisWorkspace()
    const own = bridge.inWorkspace()
    try {
      // Title and label are cut separately because their limits differ: 120 with the prefix
      // included, 200 for the name alone.
      const title = cutText(`Brainstorm: ${name}`, 120)
      const { id: sessionId } = await own.createBrainstormSession({ title, status: 'active' })
      await own.addBrainstormResource({ sessionId, resourceType, resourceId, label: cutText(name, 200) })
      const brainstormSessions = await own.listBrainstormSessions()
      // The new list is stored first, so the session is in it when the brainstorm view opens. If
      // another workspace is shown by now, settle returns false and the user is not pulled to a
      // session from elsewhere.
      if (settle({ brainstormSessions })) openBrainstorm(sessionId)
    } catch {}
  }

  /** The last notice that a link has found nothing. */
  let missing: AppState['appNotice']

  function tellMissing(subject: string) {
    const text = `No ${subject} was found in this workspace.`
    // The object is kept as well as shown, because forgetMissing recognizes its own notice by
    // identity.
    missing = { kind: 'info', text, workspaceId: activeWorkspaceId(get()) }
    set({ appNotice: missing })
  }

  /** Takes away the notice that a link has found nothing, once another link is followed. */
  function forgetMissing() {
    // A notice from any other source is a different object and stays, even with the same text. The
    // empty change leaves the state as it is.
    set(({ appNotice }) => (appNotice && appNotice === missing ? { appNotice: undefined } : {}))
  }

  return {
    askAgent,
    openCode,
    openBrainstorm,

    // Clears the request once it has been taken up, so it isn't found in the state and followed a
    // second time.
    takeBrainstormRequest() {
      set({ brainstormOpenRequest: undefined })
    },

    takeAskRequest() {
      set({ agentAskRequest: undefined })
    },

    handleAskAboutTicket({ id, key }: Ticket) {
      askAgent({
        prompt: `What's the real status of ${key}? Check its history, comments, and linked commits/merge requests.`,
        scope: { type: 'ticket', ticketId: id },
        scopeLabel: `Ticket · ${key}`,
        focusTicketKey: key,
      })
    },

    handleAskAboutSprint({ id, name }: Sprint) {
      // Shared by both texts: the prompt goes on to name the tool to use, while the shown one ends
      // after the question.
      const question = `Summarize progress, blockers, and risks in ${name}. Include GitLab activity`
      askAgent({
        prompt: `${question} via summarize_sprint_gitlab_commits.`,
        shown: `${question}.`,
        scope: { type: 'sprint', projectId: activeJiraSpaceId(get()), sprintId: id },
        scopeLabel: `Sprint · ${name}`,
      })
    },

    handleAskAboutDoc({ title }: DocSummary) {
      askAgent({ prompt: `Summarize the Confluence doc "${title}" and find related tickets or recent work.` })
    },

    handleAskAboutCommit({ shortSha, title }: GitCommit) {
      const shown = `What did commit ${shortSha} ("${title}") change, and which ticket is it linked to?`
      askAgent({ prompt: `${shown} Use get_commit_diff and get_commit_changed_files.`, shown })
    },

    /** Sends a question of the analytics screen, about everything or about one space. */
    askAboutAnalytics(question: AssistantQuestion, projectId?: string) {
      // Without a projectId nothing of this is spread in, and the question goes out without a
      // scope. As send comes after the question's own fields, it holds whatever they say.
      const drillIn = { scope: { type: 'space', projectId }, scopeLabel: 'Space drill-in' } as const
      askAgent({ ...question, send: true, ...(projectId && drillIn) })
    },

    /** Keys are cited from anywhere in the workspace, not only from the active space. */
    async openTicketKey(key: string) {
      const settle = forThisWorkspace()
      forgetMissing()
      const cited = key.toLowerCase()
      // Reads the state anew at each call, which lets the same function serve before and after the
      // lists are read.
      const find = () => get().tickets.find(candidate => candidate.key.toLowerCase() === cited)
      // What the assistant has just found in Jira is mirrored, but not listed yet.
      try {
        // The bridge is asked only if the key isn't in the state, so a known ticket opens without
        // any waiting. When the workspace has changed meanwhile, the action ends without opening
        // or telling anything.
        if (!find() && !settle(await readLists(bridge, ['tickets']))) return
      } catch (error) {
        // An empty change writes nothing; it only asks whether the workspace of the link is still
        // shown.
        if (settle({})) showFailure(store, error, `Unable to look for ticket ${key}.`)
        return
      }
      const ticket = find()
      if (ticket) openTicketDetail(ticket.id)
      else tellMissing(`ticket ${key}`)
    },

    async openCommitSha(sha: string) {
      const settle = forThisWorkspace()
      forgetMissing()
      try {
        const found = await bridge.searchGitLabCommits(sha)
        if (!settle({})) return
        // The search may return commits that match in some other way, so only a sha that begins
        // with the cited text counts: a1b2 finds a1b2c3, b1b2 does not. The comparison respects
        // letter case.
        if (found.some(commit => commit.sha.startsWith(sha))) openCode('commits', { search: sha })
        else tellMissing(`commit ${sha}`)
      } catch (error) {
        if (settle({})) showFailure(store, error, `Unable to look for commit ${sha}.`)
      }
    },

    handleOpenCommitInInspector({ projectId, shortSha }: Pick<GitCommit, 'projectId' | 'shortSha'>) {
      openCode('commits', { projectId, search: shortSha })
    },

    openCommitsByAuthor(author: string, authorUserId?: string) {
      openCode('commits', { author, authorUserId })
    },

    /** Shows a person's tickets in the shown space, or else in the space where they have most. */
    openTasksByAssignee({ id, displayName }: Pick<Person, 'id' | 'displayName'>) {
      const isTheirs = ({ assignee }: Ticket) =>
        assignee && (assignee.id === id || assignee.displayName === displayName)
      // The shown space is tried first, so nobody is moved to another space while this one has a
      // ticket of the person, even a finished one.
      let theirs = scopedTickets(get()).filter(isTheirs)
      if (!theirs.length) {
        theirs = mostInOneSpace(get().tickets.filter(isTheirs))
        // Not awaited: the backlog and the drawer below are set without waiting for the switch to
        // finish.
        if (theirs[0]) void setActiveJiraSpace(theirs[0].projectId)
      }
      // Prefers the first ticket that isn't done and falls back to the first of all, so someone
      // with only finished work still leads somewhere.
      const ticket = theirs.find(({ status }) => status.category !== 'done') ?? theirs[0]
      if (!ticket?.assignee) {
        tellMissing(`ticket of ${displayName}`)
        return
      }
      // The id comes from the ticket and not from the caller, because the match may have been by
      // display name alone.
      set({ activeView: 'backlog', backlogPerson: { id: ticket.assignee.id } })
      openTicketDetail(ticket.id)
    },

    takeBacklogPerson() {
      set({ backlogPerson: undefined })
    },

    openRelatedDoc(docId: string) {
      set({ activeView: 'docs', ticketDrawerOpen: false })
      void selectDoc(docId)
    },

    /** Called when a commit is chosen, and again when its diff is there: the links that were found meanwhile stay. */
    async handleCommitInspect(commitInspector: CommitInspection) {
      const settle = forThisWorkspace()
      const { id } = commitInspector.commit
      // Asked again after the wait, since another commit may have been chosen by then.
      const isShown = () => get().commitInspector?.commit.id === id
      // isShown runs while the argument is being built, so it still compares with the previous
      // commit. Choosing another commit drops the old links; a second call for the same one keeps
      // them.
      set({ commitInspector, ...(!isShown() && { commitLinkedItems: undefined }) })
      // The call that follows with the loaded diff stops here, so links are requested once per
      // choice and not twice.
      if (commitInspector.diffState !== 'loading') return
      try {
        const commitLinkedItems = await bridge.getCommitLinkedItems(id)
        // Two things can make the answer stale: isShown catches another commit, settle another
        // workspace. A failed request leaves the links undefined.
        if (isShown()) settle({ commitLinkedItems })
      } catch {}
    },

    handleBrainstormFromTicket: ({ id, key, title }: Ticket) =>
      brainstormFromResource('ticket', id, `${key} ${title}`),

    handleBrainstormFromDoc: ({ id, title }: DocSummary) =>
      brainstormFromResource('confluence_doc', id, title),

    /** A brainstorm has an assistant of its own: the rail makes room for it and comes back afterwards. */
    handleBrainstormActiveChange(active: boolean) {
      // The first call remembers the rail and later ones keep that value, even when it is false,
      // because ?? passes over only null and undefined. With the rail open, two calls with true
      // and one with false end with it open again.
      set(({ agentRailOpen, agentRailBeforeBrainstorm: before }) =>
        active
          ? { agentRailBeforeBrainstorm: before ?? agentRailOpen, agentRailOpen: false }
          : { agentRailBeforeBrainstorm: undefined, agentRailOpen: before ?? agentRailOpen },
      )
    },

    // Failures are not caught here and reach the caller as a rejected promise.
    async refreshBrainstormSessions() {
      const settle = forThisWorkspace()
      const brainstormSessions = await bridge.listBrainstormSessions()
      settle({ brainstormSessions })
    },
  }
}
