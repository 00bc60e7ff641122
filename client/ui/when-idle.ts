/** What is fetched ahead first: parts of the page in front, the next pages, all files for an offline start, the rest. */
const turns = ['page', 'next-page', 'offline-start', 'rarely-used'] as const
type Turn = (typeof turns)[number]

interface Task {
  run: () => unknown
  turn: Turn
}

/** One answer often leads to the next request: a shorter pause is no rest. */
const rest = 1000

const tasks = new Set<Task>()
let awaited = 0
let timer: ReturnType<typeof setTimeout> | undefined

function lookIn(milliseconds: number): void {
  clearTimeout(timer)
  timer = setTimeout(look, milliseconds)
}

function look(): void {
  if (awaited > 0 || tasks.size === 0) return
  if ('requestIdleCallback' in window) window.requestIdleCallback(() => void runNext())
  else void runNext()
}

async function runNext(): Promise<void> {
  if (awaited > 0) return
  const waiting = [...tasks]
  const next = turns.flatMap((turn) => waiting.filter((task) => task.turn === turn))[0]
  if (!next) return
  tasks.delete(next)
  try {
    await next.run()
  } catch (error) {
    console.warn('[Idle] Nothing came of what was fetched ahead:', error)
  }
  if (awaited === 0) lookIn(0)
}

/** Says that somebody waits for this to come over the network: what is fetched ahead stands back until it is there. */
export function awaitedNow<Value>(work: Promise<Value>): Promise<Value> {
  awaited += 1
  const arrived = () => {
    awaited -= 1
    if (awaited === 0) lookIn(rest)
  }
  work.then(arrived, arrived)
  return work
}

/**
 * Runs when neither the browser nor its line has anything else to do. One task begins when what the one before has
 * returned is there. Returns what takes it back.
 */
export function whenIdle(run: () => unknown, turn: Turn = 'page'): () => void {
  const task = { run, turn }
  tasks.add(task)
  if (awaited === 0) lookIn(rest)
  return () => void tasks.delete(task)
}
