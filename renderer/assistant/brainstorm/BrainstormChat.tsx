/*
 * Runs the conversation of one brainstorm session, from the typed or suggested prompt to the
 * answer. Messages and the running turn live in the `Talk` passed in, while the unsent text, the
 * refusal and the chosen model are held here. A prompt passes through `send` to the held question,
 * is checked there, and then goes to `talk.ask`, which receives the back-end call as a function.
 * The composer and the starter prompts share this path.
 */
import { Link } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Button } from '../../foundation/components/Button'
import { useDraft } from '../../foundation/useDraft'
import { addPrompt } from '../chat/addPrompt'
import { ChatOutcome } from '../chat/ChatOutcome'
import { ChatThread } from '../chat/ChatThread'
import { Composer } from '../chat/Composer'
import { ConnectNote } from '../chat/ConnectNote'
import { historyBefore } from '../chat/historyBefore'
import { ModelPicker } from '../chat/ModelPicker'
import { ModelsFailure } from '../chat/ModelsFailure'
import { PendingAnswer } from '../chat/PendingAnswer'
import { refuseQuestion } from '../chat/refuseQuestion'
import { type Talk, useTalk } from '../chat/Talk'
import { useHeldQuestion } from '../chat/useHeldQuestion'
import { useModels } from '../chat/useModels'
import { writeQuestion } from '../chat/writeQuestion'
import type { SessionSources } from './BrainstormSessionView'
import { THREAD } from './useBrainstormSession'

const STARTER_PROMPTS = [
  'Summarize the current backlog',
  'What are the biggest gaps in this sprint?',
  'Help me spec a new feature',
]

interface BrainstormChatProps
  extends Pick<SessionSources, 'openRouterConnected' | 'defaultModelId' | 'onConnectOpenRouter'> {
  sessionId: string
  talk: Talk
  onAddContext: () => void
}

/**
 * Turns an empty text into `undefined`, and the `text = ''` default below turns an absent draft
 * back into an empty string for the field.
 */
const keepText = (text: string) => text || undefined

export function BrainstormChat({
  sessionId,
  talk,
  openRouterConnected,
  defaultModelId,
  onConnectOpenRouter,
  onAddContext,
}: BrainstormChatProps) {
  const thread = useTalk(talk, state => state.threads[THREAD])
  const answering = useTalk(talk, state => state.turn !== undefined)
  const [text = '', setText] = useDraft<string>(`brainstorm ${sessionId}`, keepText)
  const [refusal, setRefusal] = useState<string>()
  const [chosenModelId, setChosenModelId] = useState<string>()
  const field = useRef<HTMLTextAreaElement>(null)
  // A model chosen in this view wins; until there is one, the default is used, so a change of the
  // default still takes effect.
  const models = useModels(openRouterConnected, chosenModelId ?? defaultModelId)
  const { modelId } = models
  const messages = thread?.messages ?? []
  // Listening and cancelling both use this key, so the two must stay the same for `stop` to reach
  // the turn that is listened to.
  const turnKey = `brainstorm:${sessionId}`

  // If `listen` returns a function, React runs it as cleanup on unmount and before listening under
  // another session's key.
  useEffect(() => talk.listen(turnKey), [talk, turnKey])
  useEffect(() => field.current?.focus({ preventScroll: true }), [])

  const { ask, waiting } = useHeldQuestion(THREAD, models, (prompt: string) => {
    const message = prompt.trim()
    const reason = refuseQuestion(message, { openRouterConnected, modelId })
    // If there is no model because the list couldn't be loaded, `ModelsFailure` says so already.
    setRefusal(modelId || !models.message ? reason : undefined)
    // Ends the attempt even when the reason isn't shown above. The prompt is merged into whatever
    // is in the field now, so a refused question isn't lost.
    if (reason) return setText(typed => addPrompt(typed, prompt))
    // Clears the field only if it still holds exactly what was sent. After a click on a starter
    // prompt, a half-typed question differs from it and stays.
    setText(typed => (typed === prompt ? undefined : typed))
    const userMessage = writeQuestion(message)
    // Worked out before `talk.ask` is called, so it rests on the messages known before this
    // question is handed over.
    const history = historyBefore(messages)
    void talk.ask({
      threadId: THREAD,
      message: userMessage,
      // The `!` on `modelId` depends on `refuseQuestion` giving a reason whenever there is no
      // model; that rule must hold if its checks change.
      send: () =>
        window.quartzMill.sendBrainstormMessage({
          sessionId,
          message,
          modelId: modelId!,
          history,
          userMessage,
        }),
      stoppedText: 'Stopped.',
    })
  })
  // Covers both a turn in progress and a question that is still held, so a second prompt can't
  // overtake the first.
  const busy = answering || waiting

  // Focus moves to the field first, because a clicked starter prompt is disabled once the chat is
  // busy and couldn't keep it. A prompt that arrives while busy is dropped.
  function send(prompt: string) {
    field.current?.focus({ preventScroll: true })
    if (!busy) ask(prompt)
  }

  const stop = () => {
    field.current?.focus({ preventScroll: true })
    void window.quartzMill.cancelAgentTurn(turnKey)
  }
  // A refusal hides the thread's own outcome until a later attempt clears it.
  const outcome = refusal ? { text: refusal, failed: true } : thread?.outcome

  return (
    <div className="brainstorm__chat">
      {!openRouterConnected && <ConnectNote onConnect={onConnectOpenRouter} />}
      <ChatThread
        messages={messages}
        welcome={
          <div className="agent-welcome">
            <h3>Spec your next ticket</h3>
            <p>
              Describe what you want to build. I can search cached Jira tickets, GitLab commits, and
              Confluence docs to ground the conversation before we spec anything out.
            </p>
            {STARTER_PROMPTS.map(prompt => (
              <button
                key={prompt}
                type="button"
                className="agent-suggestion"
                disabled={!openRouterConnected || busy}
                onClick={() => send(prompt)}
              >
                {prompt}
              </button>
            ))}
          </div>
        }
        pending={answering && <PendingAnswer talk={talk} onStop={stop} />}
      />
      {outcome && <ChatOutcome text={outcome.text} failed={outcome.failed} />}
      <ModelsFailure {...models} />
      <Composer
        fieldRef={field}
        text={text}
        placeholder="Describe the requirement or ask a question…"
        busy={busy}
        connected={openRouterConnected}
        onChange={next => setText(() => next)}
        onSend={send}
        tools={
          <Button look="ghost" small icon={Link} onClick={onAddContext}>
            Add context
          </Button>
        }
        model={openRouterConnected && <ModelPicker {...models} onChoose={setChosenModelId} />}
      />
    </div>
  )
}
