/** Whether a patch changes anything: a key given as undefined does not count. */
export function holdsAField(patch: object): boolean {
  return Object.values(patch).some(value => value !== undefined)
}
