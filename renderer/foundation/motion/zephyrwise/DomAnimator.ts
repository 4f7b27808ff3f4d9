import { type Playable, together } from './playable'
import type { Tween, TweenTiming } from './Tween'
import { TRANSFORM_DEFAULTS, type Transform, transformCss } from './transformCss'
import type { Zephyrwise } from './Zephyrwise'

type TextStyle = {
  [K in keyof CSSStyleDeclaration]: CSSStyleDeclaration[K] extends string ? K : never
}[keyof CSSStyleDeclaration]

type StyleKey = Exclude<TextStyle & string, keyof Transform | 'transform' | 'cssText'> | `--${string}`
type StyleValue = number | string
type Styles = { [K in StyleKey]?: StyleValue }

/** What an element shall look like: any part of its transform, and inline styles (numbers are pixels). */
export type MotionProps = Partial<Transform> & Styles

export interface AnimateOptions extends TweenTiming {
  /** Milliseconds before the motion begins. */
  delay?: number
  /** The values at which styles start. Without them, styles start as the element shows them. */
  from?: Styles
}

type ChannelValue = Transform | StyleValue

interface ElementState {
  /** The transform that was written last. Nothing else may write an animated element's transform: it would be lost. */
  transform: Transform
  /** The running tweens by style key. The key "transform" stands for the whole record. */
  tweens: Map<string, Tween<ChannelValue>>
}

interface ChannelMotion<V extends ChannelValue> {
  channel: string
  from: V
  to: V
  write: (value: V) => void
}

/**
 * Animates elements through their inline styles, each property on a channel of its own. A new animation of
 * a moving property takes it over from where it is.
 */
export class DomAnimator {
  private readonly _engine: Zephyrwise
  private readonly _els = new WeakMap<HTMLElement, ElementState>()

  constructor(engine: Zephyrwise) {
    this._engine = engine
  }

  set(element: HTMLElement, props: MotionProps): void {
    const state = this._stateFor(element)
    const { transform, styles } = splitProps(props)
    if (transform) {
      cancelChannel(state, 'transform')
      writeTransform(element, state, { ...state.transform, ...transform })
    }
    for (const [key, value] of styles) {
      cancelChannel(state, key)
      applyStyle(element, key, value)
    }
  }

  /** Two animations of one property share their motion: cancelling either stops it for both. */
  animate(element: HTMLElement, props: MotionProps, options: AnimateOptions = {}): Playable {
    const state = this._stateFor(element)
    const { transform, styles } = splitProps(props)
    const tweens: Playable[] = []
    if (transform) {
      const target = { ...state.transform, ...transform }
      tweens.push(
        this._channelTween(state, options, {
          channel: 'transform',
          from: state.transform,
          to: target,
          write: value => writeTransform(element, state, value),
        }),
      )
    }
    for (const [key, to] of styles) {
      const from = coerce(options.from?.[key] ?? readStyle(element, key), to)
      const write = (value: StyleValue) => applyStyle(element, key, value)
      tweens.push(this._channelTween(state, options, { channel: key, from, to, write }))
    }
    return together(tweens)
  }

  private _stateFor(element: HTMLElement): ElementState {
    const known = this._els.get(element)
    if (known) return known
    const state: ElementState = { transform: TRANSFORM_DEFAULTS, tweens: new Map() }
    this._els.set(element, state)
    return state
  }

  private _channelTween<V extends ChannelValue>(
    state: ElementState,
    { duration, easing, delay }: AnimateOptions,
    { channel, from, to, write }: ChannelMotion<V>,
  ): Playable {
    const current = state.tweens.get(channel)
    if (current?.playing) return current.retarget(to, { duration, easing })
    const tween = this._engine.tween<ChannelValue>({
      from,
      to,
      duration: duration ?? 220,
      easing,
      delay,
      onUpdate: value => write(value as V),
    })
    state.tweens.set(channel, tween)
    tween.finished.then(() => {
      if (state.tweens.get(channel) === tween) state.tweens.delete(channel)
    })
    return tween
  }
}

function cancelChannel({ tweens }: ElementState, channel: string): void {
  tweens.get(channel)?.cancel()
  tweens.delete(channel)
}

function splitProps(props: MotionProps): {
  transform?: Partial<Transform>
  styles: [StyleKey, StyleValue][]
} {
  const entries = Object.entries(props)
  const moves = entries.filter(([key]) => key in TRANSFORM_DEFAULTS)
  return {
    transform: moves.length > 0 ? Object.fromEntries(moves) : undefined,
    styles: entries.filter(([key]) => !(key in TRANSFORM_DEFAULTS)) as [StyleKey, StyleValue][],
  }
}

function writeTransform(element: HTMLElement, state: ElementState, transform: Transform): void {
  state.transform = transform
  element.style.transform = transformCss(transform)
}

function isCustom(key: StyleKey): key is `--${string}` {
  return key.startsWith('--')
}

function applyStyle({ style }: HTMLElement, key: StyleKey, value: StyleValue): void {
  const text = typeof value === 'number' && key !== 'opacity' ? `${value}px` : String(value)
  if (isCustom(key)) style.setProperty(key, text)
  else style[key] = text
}

/** From the inline style only: what the style sheet says is not animated here. */
function readStyle({ style }: HTMLElement, key: StyleKey): StyleValue {
  if (isCustom(key)) return style.getPropertyValue(key).trim() || '0px'
  if (key === 'opacity') return numberIn(style.opacity) ?? 1
  return style[key] || 0
}

/** A start in the terms of its end: "120px" is 120 on the way to a number. */
function coerce(from: StyleValue, to: StyleValue): StyleValue {
  return typeof to === 'number' && typeof from === 'string' ? (numberIn(from) ?? from) : from
}

function numberIn(text: string): number | undefined {
  const number = Number.parseFloat(text)
  return Number.isNaN(number) ? undefined : number
}
