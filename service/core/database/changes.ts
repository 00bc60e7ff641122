import type pg from 'pg'
import type { AuditEntityType } from '#domain/audit/labels.ts'
import { logError } from '../log.ts'
import type { Standing } from './database.ts'
import { channel, signalText } from './signals.ts'

/** What has changed in a company, and in which requests; without these anybody may have done it. */
export interface Changes {
  kinds: AuditEntityType[]
  requests?: string[]
}

export const changesIn = (workspaceId: string): string => `changed ${workspaceId}`

/** Whoever tells the database something holds up every other commit meanwhile, so that is done rarely and by itself. */
const collectedFor = 100
/** A signal takes 8000 bytes. */
const mostRequests = 100

interface Collected {
  kinds: Set<AuditEntityType>
  requests: Set<string>
}

/** Tells all processes what has changed: of many writes at once in one go. */
export function openChanges(pool: pg.Pool) {
  let waiting = new Map<string, Collected>()

  async function tell(): Promise<void> {
    if (waiting.size === 0) return
    const signals = [...waiting].map(([workspaceId, { kinds, requests }]) => {
      const isCounted = !requests.has('') && requests.size <= mostRequests
      const changes: Changes = { kinds: [...kinds], ...(isCounted && { requests: [...requests] }) }
      return signalText(changesIn(workspaceId), JSON.stringify(changes))
    })
    waiting = new Map()
    await pool
      .query('select pg_notify($1, text) from unnest($2::text[]) text', [channel, signals])
      .catch((error: unknown) => logError(error, { signals: signals.length }))
  }

  /** After the commit. */
  const collect = ({ changed = [], requestId = '', source }: Standing): void => {
    if (changed.length > 0 && waiting.size === 0) setTimeout(tell, collectedFor).unref()
    for (const { workspaceId, kind } of changed) {
      const collected = waiting.get(workspaceId) ?? { kinds: new Set(), requests: new Set() }
      waiting.set(workspaceId, collected)
      collected.kinds.add(kind)
      // What the assistant does for somebody is news on their own screen too.
      collected.requests.add(source ? '' : requestId)
    }
  }
  return { collect, close: tell }
}
