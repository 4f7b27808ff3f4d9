/*
 * Checks the frame clock with a driver stepped by hand, and the timer driver with fake timers. The
 * ticker part is about the dt each callback gets and about changes to the callbacks during a
 * frame; the driver part is about when the next frame falls.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { manualDriver, timerDriver } from './drivers'
import { Ticker } from './Ticker'

describe('ticker', () => {
  test('tells the time since the last frame, starts afresh after a rest and caps a stall', () => {
    const driver = manualDriver()
    const ticker = new Ticker(driver)
    const frames: number[][] = []
    const record = (dt: number, now: number) => frames.push([dt, now])

    const remove = ticker.add(record)
    // Callbacks are kept in a set, so adding one twice still gives one call per frame, and one
    // removal is enough.
    ticker.add(record)
    expect([driver.step(16), driver.step(16), driver.step(500)]).toEqual([true, true, true])
    remove()
    expect(ticker.running).toBe(false)
    expect(driver.step(100)).toBe(false)
    ticker.add(record)
    driver.step(16)

    // The 500 ms stall counts as 64, while `now` stays real at 532. The clock also moved 100 ms
    // during the rest, hence 648, but the first dt after it is 0.
    expect(frames).toEqual([
      [0, 16],
      [16, 32],
      [64, 532],
      [0, 648],
    ])
  })

  test('a callback added in a frame joins at the next one, with the real time to it', () => {
    const driver = manualDriver()
    const ticker = new Ticker(driver)
    const late = vi.fn()
    const first = ticker.add(() => {
      // The set is empty for a moment here, yet the ticker keeps its last timestamp during a
      // frame, so `late` gets 20 and not 0.
      first()
      ticker.add(late)
    })
    driver.step(16)
    expect(late).not.toHaveBeenCalled()
    driver.step(20)
    expect(late).toHaveBeenCalledExactlyOnceWith(20, 36)
  })

  test('drops a callback that throws and goes on with the others', () => {
    const log = vi.spyOn(console, 'error').mockReturnValue()
    const driver = manualDriver()
    const ticker = new Ticker(driver)
    const fault = new Error('broken')
    const other = vi.fn()
    ticker.add(() => {
      throw fault
    })
    ticker.add(other)
    driver.step(16)
    driver.step(16)
    expect(log).toHaveBeenCalledExactlyOnceWith('zephyrwise: ticker callback threw and was removed', fault)
    expect(other).toHaveBeenCalledTimes(2)
    log.mockRestore()
  })
})

describe('timer driver', () => {
  beforeEach(() => {
    vi.useFakeTimers()
  })
  afterEach(() => {
    vi.useRealTimers()
  })

  // With frames 20 ms apart, asking at 25 gives 40, a wait of 15. Asking at 40, a whole frame
  // late, gives 60, and asking at 25 after a cancelled frame gives 45.
  test.each([
    { name: 'keeps to its grid after a short delay', late: 5, wait: 15 },
    { name: 'starts a new grid after a long one', late: 20, wait: 20 },
    { name: 'starts a new grid after a cancelled frame', late: 5, cancelled: true, wait: 20 },
  ])('$name', ({ late, cancelled, wait }) => {
    const driver = timerDriver(50)
    driver.schedule(() => {})
    vi.advanceTimersByTime(20 + late)
    if (cancelled) driver.cancel(driver.schedule(() => {}))

    const asked = performance.now()
    const frame = vi.fn()
    driver.schedule(frame)
    vi.runAllTimers()
    expect(frame).toHaveBeenCalledExactlyOnceWith(asked + wait)
  })
})
