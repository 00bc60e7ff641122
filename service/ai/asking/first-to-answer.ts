import type { Transact } from '../../core/http/serve.ts'
import { logError } from '../../core/log.ts'
import { refuse } from '../../core/refusal.ts'
import type { Answerer } from '../providers/answerers.ts'
import { type Asker, keepCall, noTokens, type Tried } from './calls.ts'
import type { Usage } from './chat-model.ts'

/** In milliseconds: how long somebody may say nothing while another one could take over. */
export const patience = { silence: 20_000 }

/** Ends a request that has gone silent; every sign of life gives it as much time again. */
function listenForSilence(longest: number | undefined) {
  const silence = new AbortController()
  let timer: NodeJS.Timeout | undefined
  let isOver = longest === undefined
  const onSign = () => {
    clearTimeout(timer)
    if (!isOver) timer = setTimeout(() => silence.abort(new Error('the provider has gone silent')), longest)
  }
  const stop = () => {
    isOver = true
    clearTimeout(timer)
  }
  onSign()
  return { signal: silence.signal, onSign, stop }
}

interface Turn {
  signal: AbortSignal
  onSign: () => void
  isLast: boolean
}

/**
 * Lets one after the other try, until somebody has answered. Once the first word is out nobody takes over any more: it
 * may have been read. Each try leaves its row.
 */
export async function* firstToAnswer<Piece extends object>(
  transact: Transact,
  asker: Asker,
  answerers: readonly Answerer[],
  signal: AbortSignal,
  speak: (answerer: Answerer, turn: Turn) => AsyncIterable<Piece | { usage: Usage }>,
): AsyncGenerator<Piece | { usage: Usage }> {
  if (answerers.length === 0) throw refuse(503, 'AI_NOT_CONFIGURED', '尚未配置 AI 服务，请联系系统管理员')
  for (const [place, answerer] of answerers.entries()) {
    const isLast = place === answerers.length - 1
    const silence = listenForSilence(isLast ? undefined : patience.silence)
    const turn = { signal: AbortSignal.any([signal, silence.signal]), onSign: silence.onSign, isLast }
    const start = Date.now()
    const tried: Tried = { outcome: 'stopped', usage: noTokens, milliseconds: 0 }
    let hasSpoken = false
    try {
      for await (const piece of speak(answerer, turn)) {
        if ('usage' in piece) tried.usage = piece.usage
        else if (!hasSpoken) {
          hasSpoken = true
          silence.stop()
          asker.onAnswer?.(answerer)
        }
        yield piece
      }
      tried.outcome = 'answered'
      return
    } catch (error) {
      const isOutOfTime = signal.reason instanceof Error && signal.reason.name === 'TimeoutError'
      if (signal.aborted && !isOutOfTime) throw signal.reason
      tried.outcome = 'failed'
      // A good standby must not hide that somebody has to look after this one.
      const { id, provider, model } = answerer
      logError(error, { task: asker.task, provider, model, ...(id && { entry: id }) })
      if (hasSpoken || isLast || isOutOfTime) throw error
    } finally {
      silence.stop()
      tried.milliseconds = Date.now() - start
      await transact((db) => keepCall(db, asker, answerer, tried))
    }
  }
}
