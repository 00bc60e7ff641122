import { logError } from '../log.ts'

/** Does the work again and again, never twice at once; the returned function ends it after the present round. */
export function repeat(name: string, seconds: number, work: () => Promise<unknown>): () => Promise<void> {
  let timer: NodeJS.Timeout | undefined
  let isOver = false
  let round = Promise.resolve()
  const plan = () => {
    timer = setTimeout(() => {
      round = work().then(
        () => undefined,
        (error: unknown) => logError(error, { job: name }),
      )
      void round.then(() => isOver || plan())
    }, seconds * 1000)
  }
  plan()
  return () => {
    isOver = true
    clearTimeout(timer)
    return round
  }
}
