import { Worker } from 'node:worker_threads'
import type { EmbeddingHit } from './searchVectors'
import type { VectorAnswer, VectorQuestion } from './vectorWorker'

export interface VectorThread {
  ask(question: VectorQuestion): Promise<EmbeddingHit[]>
  stop(): Promise<unknown>
}

interface Asker {
  resolve: (hits: EmbeddingHit[]) => void
  reject: (error: Error) => void
}

/** Starts the program in a thread that answers one question after the other, and keeps nobody from closing. */
export function startVectorThread(program: URL): VectorThread {
  const worker = new Worker(program)
  const askers: Asker[] = []
  let end: Error | undefined
  worker.unref()
  worker.on('message', (answer: VectorAnswer) => {
    const asker = askers.shift()
    if (askers.length === 0) worker.unref()
    if ('hits' in answer) asker?.resolve(answer.hits)
    else asker?.reject(new Error(answer.failure))
  })
  const giveUp = (error: Error) => {
    end ??= error
    for (const { reject } of askers.splice(0)) reject(end)
  }
  worker.on('error', giveUp)
  worker.on('exit', () => giveUp(new Error('The thread has ended.')))
  return {
    ask: question =>
      new Promise((resolve, reject) => {
        if (end) return reject(end)
        askers.push({ resolve, reject })
        // Whoever waits for an answer gets it before the process ends.
        worker.ref()
        worker.postMessage(question)
      }),
    stop: () => worker.terminate(),
  }
}
