import type { AddressInfo } from 'node:net'
import { createServer } from 'node:net'
import { createInterface } from 'node:readline'
import { listTicketsFromDb } from '../../../main/store/jira/tickets'
import { openStoreIn } from '../dataFolders'
import { JIRA } from '../fillStore'

/** Answers each line with a line of JSON: the stored tickets when asked for them, else the line itself. */
export async function answerOnSocket(dataFolder: string): Promise<void> {
  openStoreIn(dataFolder)
  const server = createServer(socket => {
    socket.setNoDelay()
    createInterface(socket).on('line', line => {
      const answer = line === '"tickets"' ? listTicketsFromDb(JIRA) : JSON.parse(line)
      socket.write(`${JSON.stringify(answer)}\n`)
    })
  })
  server.listen(0, '127.0.0.1', () => process.send?.((server.address() as AddressInfo).port))
}
