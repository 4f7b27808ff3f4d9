/** Stands below every answer, so that nobody takes it for a language model's. */
export const ownVoice =
  "*The demo's own voice. For real answers, run `npm start` and connect OpenRouter with a key of yours.*"
