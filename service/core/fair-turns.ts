import cluster from 'node:cluster'
import { turnsOfHouse } from './processes/ask-turns.ts'
import { refuse } from './refusal.ts'

/** Whose work it is; a person without an account is told by their address, and a job of the service by nobody. */
export interface Whose {
  userId?: string | undefined
  workspaceId?: string | undefined
  address?: string | undefined
  /** Aborted once nobody waits for it any more: what hasn't begun by then never does. */
  signal?: AbortSignal | undefined
}

export interface Limits {
  atOnce: number
  /** Of these, so many at the most for one person, and for one company. */
  perPerson: number
  perCompany: number
}

interface Turn {
  person: string | undefined
  company: string | undefined
}

interface Line extends Turn {
  waiting: (() => void)[]
}

/** More than any screen asks for at once. */
const longestLine = 500

export const tooMuchAtOnce = 'TOO_MANY_REQUESTS'
const refusal = () => refuse(429, tooMuchAtOnce, '您同时进行的操作过多，请等前面的完成后重试')

export type Turns = <T>(whose: Whose, work: () => Promise<T>, patience?: number) => Promise<T>

/**
 * Lets so many pieces of work run at once in the whole house, and of each person and company only a part of them.
 * Whoever has the least under way comes next, so that nobody waits for all that one other person has asked for. Work
 * that hasn't begun when its patience ends, in milliseconds, is refused. By its name all processes mean the same line.
 */
export const fairTurns = (line: string, limits: Limits): Turns =>
  cluster.isWorker ? turnsOfHouse(line, limits, refusal) : ownTurns(limits)

/** The same for what each process has of its own, such as connections. */
export function ownTurns({ atOnce, perPerson, perCompany }: Limits): Turns {
  const underWay = new Set<Turn>()
  /** One for each person in each company; the one served last stands last. */
  const lines = new Map<string, Line>()

  const shareOf = ({ person, company }: Turn) => {
    const turns = [...underWay]
    return {
      ofPerson: person ? turns.filter((turn) => turn.person === person).length : 0,
      ofCompany: company ? turns.filter((turn) => turn.company === company).length : 0,
    }
  }
  const weightOf = (turn: Turn): number => {
    const { ofPerson, ofCompany } = shareOf(turn)
    return ofPerson >= perPerson || ofCompany >= perCompany ? Number.POSITIVE_INFINITY : ofPerson * atOnce + ofCompany
  }

  function beginNext(): void {
    while (underWay.size < atOnce) {
      let next: { key: string; line: Line; weight: number } | undefined
      for (const [key, line] of lines) {
        const weight = weightOf(line)
        if (weight < (next?.weight ?? Number.POSITIVE_INFINITY)) next = { key, line, weight }
      }
      if (!next) return
      const { key, line } = next
      lines.delete(key)
      const begin = line.waiting.shift()
      if (line.waiting.length > 0) lines.set(key, line)
      begin?.()
    }
  }

  function wait(turn: Turn, patience: number | undefined, signal: AbortSignal | undefined): Promise<void> {
    const key = `${turn.person} ${turn.company}`
    const line = lines.get(key) ?? { ...turn, waiting: [] }
    signal?.throwIfAborted()
    if (patience && line.waiting.length >= longestLine) throw refusal()
    return new Promise((done, failed) => {
      const stopWaiting = () => {
        clearTimeout(ending)
        signal?.removeEventListener('abort', giveUp)
      }
      const begin = () => {
        stopWaiting()
        underWay.add(turn)
        done()
      }
      const giveUp = () => {
        line.waiting.splice(line.waiting.indexOf(begin), 1)
        if (line.waiting.length === 0) lines.delete(key)
        stopWaiting()
        failed(signal?.reason ?? refusal())
      }
      const ending = patience ? setTimeout(giveUp, patience) : undefined
      signal?.addEventListener('abort', giveUp)
      line.waiting.push(begin)
      lines.set(key, line)
      beginNext()
    })
  }

  return async ({ userId, workspaceId, address, signal }, work, patience) => {
    const turn = { person: userId ?? address, company: workspaceId }
    await wait(turn, patience, signal)
    try {
      return await work()
    } finally {
      underWay.delete(turn)
      beginNext()
    }
  }
}
