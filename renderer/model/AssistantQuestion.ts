/** What a screen asks the assistant. */
export interface AssistantQuestion {
  prompt: string
  /** The same in words for people, where the model is told records and the names of its tools as well. */
  shown?: string
}
