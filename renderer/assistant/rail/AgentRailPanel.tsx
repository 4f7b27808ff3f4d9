/*
 * Shows one thread of the workspace's assistant at a time and passes questions on to it. Typed
 * text, a pressed suggestion and another screen's request that is sent at once all end in `ask`,
 * which either refuses the question and keeps it in the composer or hands it to `askAssistant`.
 * Answers, failures and the running turn come back through `talk`, which the panel reads but does
 * not own. There is one turn for all threads, so an answer in one conversation holds back
 * questions in the others.
 */
import './agentRailPanel.css'
import { Download, Trash2, X } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { AgentScope } from '../../../shared/assistant/assistant'
import type { Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { SetAgentSettingsInput, UserPreferences } from '../../../shared/workspaces/preferences'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { useConfirm } from '../../foundation/components/useConfirm'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { ChatOutcome } from '../chat/ChatOutcome'
import { ChatThread } from '../chat/ChatThread'
import { Composer } from '../chat/Composer'
import { ConnectNote } from '../chat/ConnectNote'
import { historyBefore } from '../chat/historyBefore'
import { ModelPicker } from '../chat/ModelPicker'
import { ModelsFailure } from '../chat/ModelsFailure'
import { PendingAnswer } from '../chat/PendingAnswer'
import { RetryButton } from '../chat/RetryButton'
import { refuseQuestion } from '../chat/refuseQuestion'
import { StopButton } from '../chat/StopButton'
import { type Talk, useTalk } from '../chat/Talk'
import { useHeldQuestion } from '../chat/useHeldQuestion'
import { useModels } from '../chat/useModels'
import { writeQuestion } from '../chat/writeQuestion'
import type { AgentAskRequest } from './AgentAskRequest'
import { askAssistant, MAIN_THREAD } from './askAssistant'
import { ConversationBar } from './ConversationBar'
import { buildAgentScope, buildScopeLabel, chooseSprint, type ScopeOverride } from './model/agentScope'
import { buildSuggestedPrompts } from './model/buildSuggestedPrompts'
import { exportConversationAsMarkdown } from './model/exportConversationAsMarkdown'
import { ScopeTools } from './ScopeTools'
import { useConversations } from './useConversations'
import { asQuestion, useQuestionDraft, wordingOf } from './useQuestionDraft'

export interface AgentRailPanelProps {
  workspaceId: string
  talk: Talk
  openRouterConnected: boolean
  jiraConnected: boolean
  preferences: UserPreferences
  activeProject?: Project
  sprints: Sprint[]
  /**
   * Only the first key is used, in a suggested prompt.
   */
  suggestionTicketKeys: readonly string[]
  /**
   * Stays set until the panel takes it. While an answer is being written, a request to send shows
   * a note that the question goes out later.
   */
  askRequest?: AgentAskRequest
  /** Called when the panel has taken the request, so that it isn't taken again. */
  onTakeAskRequest: () => void
  onSaveSettings: (change: SetAgentSettingsInput) => void
  onConnectOpenRouter: () => void
  onClose: () => void
}

export function AgentRailPanel(props: AgentRailPanelProps) {
  const { workspaceId, talk, openRouterConnected, preferences, activeProject, sprints, askRequest } = props
  const { conversations, threadId, ...threads } = useConversations(talk)
  const thread = useTalk(talk, state => state.threads[threadId])
  // The thread that is being answered, which need not be the one on screen.
  const answering = useTalk(talk, state => state.turn?.threadId)
  const draft = useQuestionDraft(workspaceId, threadId)
  const [refusal, setRefusal] = useState<string>()
  // Lives in the panel and not in the preferences, so the saved scope is back as soon as this is
  // cleared.
  const [override, setOverride] = useState<ScopeOverride>()
  const field = useRef<HTMLTextAreaElement>(null)
  const { confirm, confirmation } = useConfirm()
  const models = useModels(openRouterConnected, preferences.selectedModelId)

  // The back end is given no id for the main thread, so its id becomes undefined here.
  const conversationId = threadId === MAIN_THREAD ? undefined : threadId
  // Undefined for the main thread, which is not among the named conversations. An export then
  // falls back to a general title.
  const title = conversations.find(({ id }) => id === threadId)?.title
  // The empty list also stands for messages that are not read yet. Code that must tell the two
  // apart, such as the welcome and `canTakeRequest`, looks at `thread?.messages` itself.
  const messages = thread?.messages ?? []
  // System messages don't count, so a thread that holds nothing else offers neither export nor
  // clearing.
  const started = messages.some(({ role }) => role !== 'system')
  const { modelId } = models
  const chosen = {
    type: preferences.agentScopeType,
    project: activeProject,
    sprint: chooseSprint(sprints, preferences.agentScopeSprintId),
  }

  useEffect(() => {
    // Nothing is awaited or caught here: a failed read becomes the thread's outcome, with a retry.
    void talk.read(threadId, () => window.quartzMill.listAgentMessages(threadId || undefined))
  }, [talk, threadId])

  // The default scope is worked out when the callback runs: an override wins over the chosen
  // scope. A caller that has just changed the override must pass the scope itself.
  const { ask, waiting } = useHeldQuestion(
    threadId,
    models,
    (question: AssistantQuestion, scope: AgentScope = override?.scope ?? buildAgentScope(chosen)) => {
      const message = question.prompt.trim()
      const shown = wordingOf(question)
      // The sprint check matters when the workspace has no sprints: `chooseSprint` then finds
      // none, and a sprint scope would go out without an id.
      const reason =
        refuseQuestion(message, { openRouterConnected, modelId }) ??
        (scope.type === 'sprint' && !scope.sprintId ? 'Select a sprint for sprint-scoped chat.' : undefined)
      // If there is no model because the list couldn't be loaded, `ModelsFailure` says so already.
      setRefusal(modelId || !models.message ? reason : undefined)
      // A refused question must not get lost. Typed text is still in the composer and stays
      // untouched, while a suggestion or a request is put there, ready to be sent again.
      if (reason) return draft.text === shown ? undefined : draft.offer(question)
      // Compares the untrimmed wording with the composer's text, so only a question that was sent
      // from there empties it. Someone who has typed “Who is” and then presses a suggestion keeps
      // those words.
      draft.clear(shown)
      // The model gets the full prompt as `message`, while the thread shows the shorter wording in
      // `userMessage`.
      askAssistant(talk, {
        message,
        modelId: modelId!,
        scope,
        history: historyBefore(messages),
        userMessage: writeQuestion(shown.trim()),
        conversationId,
      })
    },
  )
  // A thread id of any kind counts as an answer in progress, the main thread's too, hence the
  // comparison with undefined instead of a truth test.
  const busy = answering !== undefined || waiting

  /** For buttons that leave the page once they are pressed: the keyboard goes on in the composer. */
  const goOnWriting = () => field.current?.focus({ preventScroll: true })

  // The focus moves even when nothing is sent. Typed text survives a busy moment, because the
  // draft is cleared only inside `ask`.
  function send(question: AssistantQuestion) {
    goOnWriting()
    if (!busy) ask(question)
  }

  // A request that is sent at once waits for its thread to be read, for the answer before it, and for a model.
  const canTakeRequest = askRequest?.send
    ? thread?.messages !== undefined && !busy && (modelId !== undefined || !models.loading)
    : askRequest !== undefined
  // An effect event sees the latest scope, draft and models without being a dependency, so a
  // change in those does not run the effect again.
  const takeRequest = useEffectEvent((request: AgentAskRequest) => {
    const { prompt, shown, send: isSent, scope, scopeLabel: label = 'Focused', focusTicketKey } = request
    props.onTakeAskRequest()
    // A question without a scope of its own also ends the scope that an earlier request had set.
    if (scope || isSent) setOverride(scope && { scope, label, focusTicketKey })
    // A request may carry a scope alone. It then changes the chip and leaves the composer as it
    // is.
    if (!prompt) return
    const question = { prompt, shown }
    // The scope is passed along because `override` still has its old value until the next render.
    // `asQuestion` is given the wording as the whole text, so a prompt that has a shorter wording
    // is cut to `LONGEST_QUESTION`.
    if (isSent) ask(asQuestion(wordingOf(question), question), scope ?? buildAgentScope(chosen))
    else draft.offer(question)
  })
  useEffect(() => {
    // Runs again when `canTakeRequest` turns true, which is how a request that had to wait gets
    // sent.
    if (askRequest && canTakeRequest) takeRequest(askRequest)
  }, [askRequest, canTakeRequest])

  async function create(title: string) {
    // Noted before the wait, because the focus may move while the back end works. Someone who has
    // gone on to another part of the page is not pulled into the composer.
    const wasInBar = document.activeElement?.closest('.agent-panel__bar')
    const created = await threads.create(title)
    if (created && wasInBar) goOnWriting()
    return created
  }

  async function clear() {
    const lost = 'Its questions and answers are deleted for good.'
    if (!(await confirm('Clear this conversation?', lost, 'Clear'))) return
    try {
      await window.quartzMill.clearAgentMessages(conversationId)
    } catch {
      // The messages are still stored, so they stay on screen too.
      return
    }
    // The button that was pressed goes with the messages.
    if (document.activeElement?.closest('.agent-panel__head')) goOnWriting()
    // Comes after the back end has deleted the messages. In the other order, a failure would leave
    // an empty thread on screen whose messages still exist.
    talk.forget(threadId)
  }

  async function removeConversation() {
    const lost = 'It is deleted for good, together with its questions and answers.'
    // `remove` goes to the main thread if the deleted conversation is still open, and changes
    // nothing if the back end fails.
    if (await confirm(`Delete “${title}”?`, lost, 'Delete')) await threads.remove(threadId)
  }

  const stop = () => {
    goOnWriting()
    // Names no thread, so the same function also serves the stop button for an answer in another
    // conversation.
    void window.quartzMill.cancelAgentTurn('workspace')
  }
  // A refusal is about the latest attempt and covers the thread's own outcome, along with its
  // retry, until it is cleared.
  const outcome = refusal ? { text: refusal, failed: true } : thread?.outcome

  return (
    <section className="agent-panel" aria-label="Assistant">
      <header className="agent-panel__head">
        <Heading label="Assistant" title="Context-aware assistant" />
        <div className="agent-panel__tools push">
          {started && (
            <>
              <IconButton
                icon={Download}
                label="Export this conversation as Markdown"
                onClick={() => exportConversationAsMarkdown(title ?? 'Assistant conversation', messages)}
              />
              <IconButton
                icon={Trash2}
                label="Clear messages in this conversation"
                disabled={busy}
                onClick={clear}
              />
            </>
          )}
          <IconButton icon={X} label="Close assistant" onClick={props.onClose} />
        </div>
      </header>
      <ConversationBar
        conversations={conversations}
        threadId={threadId}
        scopeLabel={buildScopeLabel(chosen, override)}
        deleteDisabled={busy}
        onOpen={opened => {
          // The refusal belongs to the panel and not to a thread, so it would otherwise show up
          // under the conversation that is opened.
          setRefusal(undefined)
          threads.open(opened)
        }}
        onCreate={create}
        onDelete={removeConversation}
      />
      {!openRouterConnected && <ConnectNote onConnect={props.onConnectOpenRouter} />}
      <ChatThread
        key={threadId}
        messages={messages}
        welcome={
          thread?.messages && (
            <div className="agent-welcome">
              <p>
                Ask about tickets, commits, merge requests, code, docs, or team activity. I can read cached
                data, pull live Jira details, and run analytics like cycle time and contributor activity.
              </p>
              {buildSuggestedPrompts(chosen, override, props.suggestionTicketKeys).map(prompt => (
                <button
                  key={prompt}
                  type="button"
                  className="agent-suggestion"
                  disabled={busy}
                  onClick={() => send({ prompt })}
                >
                  {prompt}
                </button>
              ))}
            </div>
          )
        }
        pending={answering === threadId && <PendingAnswer talk={talk} onStop={stop} />}
      />
      {busy && answering !== threadId && (
        <ChatOutcome text="An answer is being written in another conversation.">
          <StopButton onStop={stop} />
        </ChatOutcome>
      )}
      {busy && askRequest?.send && (
        <ChatOutcome text="Your next question goes out when this answer has ended." />
      )}
      {outcome && (
        <ChatOutcome text={outcome.text} failed={outcome.failed}>
          {outcome.retry && !busy && (
            <RetryButton
              onRetry={() => {
                // The retry button goes once the panel is busy, so the focus has to leave it
                // first.
                goOnWriting()
                outcome.retry?.()
              }}
            />
          )}
        </ChatOutcome>
      )}
      <ModelsFailure {...models} />
      <Composer
        fieldRef={field}
        text={draft.text}
        placeholder="Ask about tickets, sprints, or backlog…"
        busy={busy}
        connected={openRouterConnected}
        onChange={draft.write}
        onSend={text => send(asQuestion(text, draft.offered))}
        tools={
          openRouterConnected && (
            <ScopeTools
              chosen={chosen}
              sprints={sprints}
              override={override}
              jiraConnected={props.jiraConnected}
              onClearOverride={() => {
                // The chip that was pressed gives way to the scope controls, and the focus would
                // go with it.
                goOnWriting()
                setOverride(undefined)
              }}
              onSaveSettings={props.onSaveSettings}
            />
          )
        }
        model={
          openRouterConnected && (
            <ModelPicker
              {...models}
              onChoose={selectedModelId => props.onSaveSettings({ selectedModelId })}
            />
          )
        }
      />
      {confirmation}
    </section>
  )
}
