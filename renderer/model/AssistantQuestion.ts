/** What a screen asks the assistant. */
export interface AssistantQuestion {
  prompt: string
  /** The question in words for people, when the prompt also tells the model records and the names of its tools. */
  shown?: string
}
