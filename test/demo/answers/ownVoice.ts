/** Below every answer, so that nobody takes it for a language model's. */
export const ownVoice = "*The demo's own voice. Connect OpenRouter with a key of yours to hear a real one.*"
