import { describeFailure } from '#domain/failures.ts'
import { refresh } from '../cache/client.ts'
import { routeToBlockerFix } from '../errors/blocker-slot.ts'
import { showSuccess, showWarning } from '../errors/report.ts'

export interface Tally {
  succeeded: number
  /** A sentence for each record that failed, which names it. */
  failures: readonly string[]
}

interface Batch<Item> {
  /** The act as its user would name it: "过账". */
  action: string
  nameOf: (item: Item) => string
  /** The query families that hold what it has changed. */
  refreshes: readonly string[]
  onProgress?: (done: number) => void
}

const atOnce = 4

/** Does the same to many records, a few at a time, and reads anew once at the end what that has changed. */
export async function forAll<Item>(
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
  { action, nameOf, refreshes, onProgress }: Batch<Item>,
): Promise<Tally> {
  const waiting = [...items]
  const failures: string[] = []
  let done = 0
  const next = async () => {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) {
      try {
        await work(item)
      } catch (error) {
        routeToBlockerFix(error, { action })
        failures.push(`${nameOf(item)}：${describeFailure(error, { action }).text}`)
      }
      done += 1
      onProgress?.(done)
    }
  }
  await Promise.all(Array.from({ length: atOnce }, next))
  await refresh(refreshes)
  return { succeeded: items.length - failures.length, failures }
}

/** Of what went wrong, as much as fits into a message. */
export const firstReasons = (failures: readonly string[]): string => {
  const more = failures.length > 3 ? [`另有 ${failures.length - 3} 条失败`] : []
  return [...failures.slice(0, 3), ...more].join('\n')
}

/** Says how a batch or an import has ended. */
export function tellTally(what: string, { succeeded, failures }: Tally, done = `${what}完成：${succeeded} 条`): void {
  if (failures.length === 0) {
    showSuccess(done)
    return
  }
  showWarning(`${what}完成：成功 ${succeeded} 条，失败 ${failures.length} 条`, {
    description: firstReasons(failures),
    duration: 10_000,
  })
}
