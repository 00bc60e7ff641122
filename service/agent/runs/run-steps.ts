/*
 * Records each result of a run under its number, so that a run taken up again replays what is
 * stored and continues from there. The caller loads first and then takes the steps in the same
 * order as before, since a step is recognised by its position alone.
 */
import { asc, eq } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import type { Service } from '../../core/service.ts'
import type { RunRow } from '../conversations/conversations.ts'
import { countForGoal, goalOf } from '../conversations/goals.ts'
import { agentSteps } from '../tables.ts'
import type { ToolResult, Turn } from './answer-parts.ts'

interface Taking {
  run: RunRow
  service: Service
  transact: Transact
  signal: AbortSignal
}

/** The steps of a run: each is done once in its life, whatever ends the process after it. */
export class RunSteps {
  readonly #taking: Taking
  #kept: unknown[] = []
  #hasGoal = false
  taken = 0

  constructor(taking: Taking) {
    this.#taking = taking
  }

  /**
   * Must come before the first `take`; otherwise nothing counts as kept and finished steps would
   * be made again.
   */
  async load(db: Db): Promise<void> {
    const { run } = this.#taking
    const kept = await db
      .select({ content: agentSteps.content })
      .from(agentSteps)
      .where(eq(agentSteps.runId, run.id))
      .orderBy(asc(agentSteps.sequence))
    this.#kept = kept.map(({ content }) => content)
    this.#hasGoal = (await goalOf(db, run.chatId)) !== undefined
  }

  /**
   * Tells whether the next `take` will replay a stored result instead of making one.
   */
  get isNextKept(): boolean {
    return this.taken < this.#kept.length
  }

  async take<Made extends Turn | ToolResult>(make: () => Promise<Made>): Promise<Made> {
    const { run, service, transact, signal } = this.#taking
    // Counted before anything is awaited, so each call has its own number. With two steps kept,
    // calls 0 and 1 return them and call 2 is the first to run `make`.
    const sequence = this.taken++
    const kept = this.#kept[sequence]
    if (kept) return kept as Made
    // Checked after the replay, so an aborted run can still return kept steps but begins no new
    // one.
    signal.throwIfAborted()
    const begun = Date.now()
    const made = await make()
    const { workspaceId, userId, id: runId, chatId } = run
    const row = { workspaceId, userId, runId, sequence, content: made, createdAt: service.now() }
    await transact(async (db) => {
      // If this number is already stored, the insert changes nothing and `rowCount` is 0, so the
      // goal isn't charged twice for one step.
      const { rowCount } = await db.insert(agentSteps).values(row).onConflictDoNothing()
      const took = { tokens: 'tokens' in made ? made.tokens : 0, milliseconds: Date.now() - begun }
      if (rowCount && this.#hasGoal) await countForGoal(db, chatId, took)
    })
    return made
  }
}
