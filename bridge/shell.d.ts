/** What the desktop shell hands to this script, and to no other in the page. */
declare const shell: {
  invoke(channel: string, input: unknown): Promise<unknown>
  on(channel: string, listener: (payload: unknown) => void): () => void
}
