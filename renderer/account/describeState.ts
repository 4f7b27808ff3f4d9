/** A state as the cloud names it, such as "upgrade_required", for people to read. */
export function describeState(state: string): string {
  return state.charAt(0).toUpperCase() + state.slice(1).replaceAll('_', ' ')
}
