/*
 * Builds a Zephyrwise engine, filling in the driver and the reduced-motion setting where the
 * caller gives none, and then passes later changes of the system's setting on to it.
 */
import { type Driver, rafDriver } from './drivers'
import { Zephyrwise } from './Zephyrwise'

const REDUCED_MOTION = '(prefers-reduced-motion: reduce)'

/** An engine on the display's frames that follows the system's reduced-motion setting, unless told one. */
export function createEngine(options: { driver?: Driver; reducedMotion?: boolean } = {}): Zephyrwise {
  const { driver = rafDriver(), reducedMotion = detectReducedMotion() } = options
  const engine = new Zephyrwise({ driver, reducedMotion })
  // An explicit true or false stays in force: no listener is added that could overwrite it.
  if (options.reducedMotion === undefined && 'matchMedia' in globalThis) {
    matchMedia(REDUCED_MOTION).addEventListener('change', ({ matches }) => {
      engine.reducedMotion = matches
    })
  }
  return engine
}

export function detectReducedMotion(): boolean {
  return 'matchMedia' in globalThis && matchMedia(REDUCED_MOTION).matches
}
