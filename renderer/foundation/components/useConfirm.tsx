import { useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from './Button'
import { Dialog } from './Dialog'

interface Question {
  title: string
  text: string
  verb: string
  look: 'danger' | 'primary'
  answer: (confirmed: boolean) => void
}

/**
 * Asks before something that can't be taken back. Its owner shows `confirmation` anywhere; when the owner goes,
 * the question goes with it and nothing follows.
 */
export function useConfirm() {
  const [question, setQuestion] = useState<Question>()
  /** The verb stands on the button, in red unless `look` says that nothing is lost. */
  const confirm = (title: string, text: string, verb: string, look: Question['look'] = 'danger') =>
    new Promise<boolean>(resolve => {
      setQuestion({
        title,
        text,
        verb,
        look,
        answer(confirmed) {
          // The keyboard is back on the button that asked before that one begins to work.
          flushSync(() => setQuestion(undefined))
          resolve(confirmed)
        },
      })
    })
  const confirmation = question && (
    <Dialog title={question.title} className="qm-dialog--question" onClose={() => question.answer(false)}>
      <div className="qm-dialog__body">
        <p>{question.text}</p>
      </div>
      <footer className="qm-dialog__foot">
        {/* A key still held down from the button before must not answer yes. */}
        <Button autoFocus onClick={() => question.answer(false)}>
          Cancel
        </Button>
        <Button look={question.look} onClick={() => question.answer(true)}>
          {question.verb}
        </Button>
      </footer>
    </Dialog>
  )
  return { confirm, confirmation }
}
