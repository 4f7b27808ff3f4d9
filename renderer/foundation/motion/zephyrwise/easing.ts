/** From time progress to eased progress. Every curve gives 0 at 0 and 1 at 1, exactly. */
export type Curve = (t: number) => number

const OVERSHOOT = 1.25
const SWINGS = 2.25

/**
 * The two plain curves only slow down: a motion that is redirected halfway keeps going instead of starting
 * up again.
 */
const curves = {
  smooth: t => 1 - (1 - t) ** 3,
  snappy: t => 1 - (1 - t) ** 5,
  backOut: t => 1 + (t - 1) ** 2 * ((OVERSHOOT + 1) * (t - 1) + OVERSHOOT),
  /** A quarter swing over whole ones, so that the last one ends on its way through the end value. */
  elasticOut: t => 1 - 2 ** (-10 * t) * Math.cos(2 * Math.PI * SWINGS * t),
  cubicIn: t => t ** 3,
} satisfies Record<string, Curve>

export type EasingName = keyof typeof curves

export function resolve(name: EasingName): Curve {
  return curves[name]
}
