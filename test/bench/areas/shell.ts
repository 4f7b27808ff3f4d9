/*
 * Compares calls from the page to the back end with the same exchange over a plain socket to
 * another process. Both sides run on filled data folders, once with a tiny answer and once with
 * all the tickets. A last measurement keeps sending small calls while the large list is on its
 * way, to see how long they get stuck behind it.
 */
import { connect, type Socket } from 'node:net'
import { launchApp } from '../../support/launchApp'
import { filledDataFolder } from '../dataFolders'
import { benchSizes } from '../fillStore'
import { compare } from '../measure'
import { startOwnProcess } from '../ownProcess'
import type { Area } from '../printArea'

const CALLS = 200

/** What the way between page and back end costs, beside a socket between two processes. */
export async function benchShell(): Promise<Area> {
  const server = await startOwnProcess<number>('answerOnSocket', filledDataFolder())
  // Without this, the system may hold back small packets to join them, and the plain side would
  // look slower than it is.
  const socket = connect(server.first, '127.0.0.1').setNoDelay()
  const app = await launchApp({ dataDir: filledDataFolder() })
  try {
    const { page } = app
    await page.waitForSelector('nav')
    // The 200 calls loop inside the page, so the trip that puppeteer makes to start them is paid
    // once a round. The sums are divided by CALLS further down.
    const small = await compare(
      7,
      () =>
        page.evaluate(async calls => {
          for (let call = 0; call < calls; call += 1) await window.quartzMill.listWorkspaces()
        }, CALLS),
      async () => {
        for (let call = 0; call < CALLS; call += 1) await ask(socket, [{ id: 'default', name: 'Default' }])
      },
    )
    // Only the length leaves the page; handing the tickets on to this process would be timed as
    // well.
    const tickets = await compare(
      7,
      () => page.evaluate(async () => (await window.quartzMill.listJiraTickets()).length),
      () => ask(socket, 'tickets'),
    )
    // The list is requested without waiting for it, and small calls follow one by one until it has
    // arrived. The flag can't change before the first await, so there is at least one time to take
    // the maximum of.
    const waits = await page.evaluate(async () => {
      let isListed = false
      void window.quartzMill.listJiraTickets().then(() => {
        isListed = true
      })
      const times: number[] = []
      while (!isListed) {
        const start = performance.now()
        await window.quartzMill.listWorkspaces()
        times.push(performance.now() - start)
      }
      return times
    })
    return {
      title: 'Shell: from the page to the back end and back',
      plainly: 'plain socket',
      rows: [
        { name: 'a round trip', ours: small.ours / CALLS, plain: small.plain / CALLS },
        { name: `a reply of ${benchSizes.tickets.toLocaleString('en')} tickets`, ...tickets },
        { name: 'the longest round trip meanwhile', ours: Math.max(...waits), most: 50 },
      ],
    }
  } finally {
    socket.destroy()
    await app.stop()
    await server.stop()
  }
}

/**
 * Sends one question as a line of JSON and resolves with the answer. Questions have to follow one
 * another: two at once would both listen to the same data and mix up their answers.
 */
function ask(socket: Socket, question: unknown): Promise<unknown> {
  return new Promise(resolve => {
    const parts: Buffer[] = []
    socket.on('data', function read(part) {
      parts.push(part)
      // 10 is the line feed that ends an answer. A large answer comes in many parts, which are
      // joined as bytes before decoding, so a character split between two parts stays whole.
      if (part.at(-1) !== 10) return
      socket.off('data', read)
      resolve(JSON.parse(Buffer.concat(parts).toString()))
    })
    socket.write(`${JSON.stringify(question)}\n`)
  })
}
