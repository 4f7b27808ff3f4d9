/**
 * The preset styles in which the assistant can rewrite a description. The panel draws a button for
 * each in this order, and pressing one sends its instruction along with the current text, by the
 * same way as a typed one.
 */
export interface RewriteStyle {
  /**
   * Also the name of the running step, so it must be unique and differ from "draft", "steer" and
   * "create". A style called "create" would lock the fields as if a ticket were being created.
   */
  id: string
  label: string
  instruction: string
}

/** The instruction of each goes to the model as if somebody had typed it. */
export const REWRITE_STYLES: readonly RewriteStyle[] = [
  {
    id: 'professional',
    label: 'Professional',
    instruction:
      'Give the description a polished, professional tone that stakeholders can read. Keep every fact, the scope and all acceptance criteria; improve only clarity, structure and phrasing.',
  },
  {
    id: 'concise',
    label: 'Concise',
    instruction:
      'Make the description as short as it can be: cut what is said twice and tighten the wording. Keep every fact, the scope and all acceptance criteria.',
  },
  {
    id: 'verbose',
    label: 'Verbose',
    instruction:
      'Describe everything in more detail and make the context explicit: expand on the reasoning, the assumptions and the edge cases. Keep the structure and all existing facts.',
  },
  {
    id: 'technical',
    label: 'Technical',
    instruction:
      'Write for engineers, in precise technical language, and add technical specifics where they help. Keep every fact, the scope and all acceptance criteria.',
  },
  {
    id: 'friendly',
    label: 'Friendly',
    instruction:
      'Use a warm, approachable tone that stays clear and professional. Keep every fact, the scope and all acceptance criteria.',
  },
]
