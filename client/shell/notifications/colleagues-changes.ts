import { useEffect } from 'react'
import { bookFamilies } from '#client/core/books.ts'
import { queryClient, refresh } from '#client/core/cache/client.ts'
import { areOwnWrites } from '#client/core/request/own-writes.ts'
import { newsFamilies } from './notifications.ts'
import { onRealtimeMessage, onRealtimeStatus, type RealtimeMessage } from './realtime-socket.ts'

/** What the service says when answers have changed that this page may hold. */
interface ChangeMessage extends RealtimeMessage {
  families: string[]
  /** Those that made the changes, where all are known. */
  requests?: string[]
}

/** Many people may look at the same list; they don't all ask for it in the same moment. */
const longestWait = 300
/** However much is written, a page asks for the same only so often. */
const pause = 800

const inSight = (): Promise<void> =>
  new Promise((seen) => {
    const look = () => {
      if (document.hidden) return
      document.removeEventListener('visibilitychange', look)
      seen()
    }
    document.addEventListener('visibilitychange', look)
    look()
  })

const after = (delay: number) => new Promise((done) => setTimeout(done, delay))

/** The families that are being read anew, with whether they have changed again since. */
const underWay = new Map<string, boolean>()

/**
 * Answers are read anew where they are shown; those of hidden tabs only count as old, and are read when somebody opens
 * their tab. A page that nobody sees waits until it is looked at.
 */
async function readAnew(family: string): Promise<void> {
  const isUnderWay = underWay.has(family)
  underWay.set(family, isUnderWay)
  if (isUnderWay) return
  do {
    await inSight()
    underWay.set(family, false)
    // A slow answer is waited for: what is written without end would break it off each time.
    await Promise.all([refresh([family]), after(pause)])
  } while (underWay.get(family))
  underWay.delete(family)
}

async function hear(message: RealtimeMessage): Promise<void> {
  const { families, requests } = message as ChangeMessage
  await after(Math.random() * longestWait)
  if (areOwnWrites(requests)) return
  for (const family of families) void readAnew(family)
}

/** Shows what colleagues do, while the shell is there. */
export function useColleaguesChanges(workspaceId: string): void {
  useEffect(() => {
    if (!workspaceId) return
    let hadLine = false
    const stop = [
      onRealtimeMessage('changed', (message) => void hear(message)),
      onRealtimeStatus((status) => {
        if (status !== 'connected') return
        // While there was no line, anything may have changed; before the first one, not for long.
        void (hadLine ? queryClient.invalidateQueries() : refresh([...bookFamilies, ...newsFamilies]))
        hadLine = true
      }),
    ]
    return () => {
      for (const end of stop) end()
    }
  }, [workspaceId])
}
