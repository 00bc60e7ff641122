/*
 * Checks that work broken off midway leaves neither gaps nor duplicates in the database. The first
 * test stops a run by letting its transactions fail after a growing number of them; the second
 * ends the database connection of a confirmation while it waits for a lock. Both then repeat the
 * work and count the rows. They share one house, one owner and a model whose reply depends on the
 * conversation alone.
 */
import { expect, it } from 'vitest'
import { DatabaseGone } from '../../core/database/database.ts'
import type { Service } from '../../core/service.ts'
import { toolbox } from '../../routes.ts'
import { openHouse } from '../../testing/house.ts'
import { calls, payment, says, scriptedModel } from '../../testing/scripted-model.ts'
import { keepRunsGoing, work } from './engine.ts'

/**
 * The last message decides the reply, not the number of calls so far, so a turn that is repeated
 * after a kill gets the same reply again.
 */
const { settings } = await scriptedModel(({ messages }) =>
  messages.at(-1)?.role === 'tool' ? says('已准备好，请确认。') : calls('propose_journal_entry', payment()),
)
const house = await openHouse(settings)
const owner = await house.owner()
// From here on questions are stored, and only the test works on them.
await keepRunsGoing(house.service, toolbox)()

const { signal } = new AbortController()
const query = async (text: string, ...values: unknown[]) => (await house.superuser.query(text, values)).rows

/** As if the process were killed after so many transactions: nothing more of it reaches the database. */
function mortal(service: Service, lives: number): Service {
  let left = lives
  const transact: Service['database']['transact'] = async (scope, inside) => {
    // With 0 lives the first transaction fails; with 3, three pass and the fourth fails. The count
    // goes on below zero, so nothing succeeds afterwards.
    if (left-- <= 0) throw new DatabaseGone(new Error('killed'))
    return service.database.transact(scope, inside)
  }
  // A copy, so that `house.service` itself stays alive and can play the process that takes over.
  return { ...service, database: { ...service.database, transact } }
}

async function ask(more: object = {}) {
  // The idempotency key is also the id of the run, which is how its row is found below.
  const id = crypto.randomUUID()
  await house.request('POST /api/agent/chat', owner, { question: '支付办公费 300 元', idempotency_key: id, ...more })
  const [run] = await query('select session_id, chat_id from agent_runs where id = $1', id)
  return { id, workspaceId: owner.workspaceId, ...run }
}

it('answers once, and goes on to the next question, wherever the process is killed', async () => {
  let lives = 0
  // Each round uses a new question and allows one transaction more, until the run completes
  // without help. So every earlier breaking point has been tried by then.
  for (let isDone = false; !isDone; lives++) {
    const { session_id, chat_id, ...run } = await ask()
    const next = await ask({ session_id, chat_id })
    await work(mortal(house.service, lives), toolbox, run, signal).catch(() => {})
    const [killed] = await query('select status from agent_runs where id = $1', run.id)
    isDone = killed.status === 'completed'
    // Time moves on a minute before the second attempt, which has to take over what the first one
    // left.
    house.later(60_000)
    await work(house.service, toolbox, run, signal)
    const at = `killed after ${lives} transactions`
    const [told] = await query(
      `select status, answer ->> 'answer' as answer,
         (select count(*)::int from action_plans where run_id = r.id) as plans,
         (select count(*)::int from agent_messages where run_id = r.id) as messages,
         (select count(*)::int from agent_steps where run_id = r.id) as steps
       from agent_runs r where id = $1`,
      run.id,
    )
    // One plan and two messages show that nothing was done twice; no steps may be left behind.
    expect(told, at).toEqual({ status: 'completed', answer: '已准备好，请确认。', plans: 1, messages: 2, steps: 0 })
    expect(await query('select status from agent_runs where id = $1', next.id), at).toEqual([{ status: 'running' }])
  }
  // Its lease, the start, two turns of the model with what they took, the tool, and the end.
  expect(lives).toBeGreaterThan(6)
})

it.each(['agent_audit_events', 'journal_entries', 'journal_entry_lines', 'audit_logs', 'action_plans'])(
  'writes a confirmed voucher exactly once when the service is cut off while it writes %s',
  async (table) => {
    const run = await ask()
    await work(house.service, toolbox, run, signal)
    const [{ id }] = await query('select id from action_plans where run_id = $1', run.id)
    const confirm = () => house.request(`POST /api/agent/action-plans/${id}/confirm`, owner)
    const standing = async () =>
      (
        await query(
          `select status, (select count(*)::int from journal_entries) as vouchers from action_plans where id = $1`,
          id,
        )
      )[0]
    const { vouchers } = await standing()

    await query(`begin`)
    // Share mode lets others read the table but holds up their writes until `commit`, so the
    // confirmation stops exactly at its first write there.
    await query(`lock table ${table} in share mode`)
    const cutOff = confirm()
    const waiting = `select pg_terminate_backend(pid) from pg_stat_activity
      where datname = current_database() and wait_event_type = 'Lock'`
    // The query itself ends the connections that it finds waiting, so polling does the killing. A
    // count of one shows that the confirmation had reached the lock.
    await expect.poll(async () => (await query(waiting)).length).toBe(1)
    await query('commit')
    expect((await cutOff).status).toBeGreaterThanOrEqual(500)
    // What the confirmation wrote to other tables before the lock must be undone with it.
    expect(await standing()).toEqual({ status: 'pending', vouchers })

    // Two confirmations at once both succeed, yet only one voucher is added.
    const both = await Promise.all([confirm(), confirm()])
    expect(both.map(({ status }) => status)).toEqual([200, 200])
    expect(await standing()).toEqual({ status: 'completed', vouchers: vouchers + 1 })
  },
)
