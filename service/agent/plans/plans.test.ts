/*
 * Follows a plan from its preparation by a job to its confirmation over HTTP, and then reads the
 * audit events this left behind. A small renaming tool is put into the shared toolbox for it, so
 * that term, payload and permission are known exactly. The second test relies on the events of the
 * first, so the order matters.
 */
import { afterAll, expect, it } from 'vitest'
import { z } from 'zod'
import { workspaces } from '../../core/tables.ts'
import { toolbox } from '../../routes.ts'
import { openHouse } from '../../testing/house.ts'
import { tool } from '../tool.ts'
import { planFor } from './plans.ts'

const house = await openHouse()
const owner = await house.owner()
const confirm = (id = '') => house.request(`POST /api/agent/action-plans/${id}/confirm`, owner)

/** Renames the company, if somebody says so within the hour. */
const rename = tool({
  name: 'workspace.rename',
  title: '修改公司名称',
  description: '修改公司名称',
  permission: 'workspace:editsettings',
  risk: 'write',
  plan: 'apply_rename',
  hours: 1,
  input: z.object({ name: z.string() }),
  payload: z.object({ name: z.string() }),
  // Input and payload have the same shape here, so what was asked for is stored as it is.
  preview: async ({ input }) => ({ input }),
  card: async ({ input }) => ({ title: '修改公司名称', fields: [{ label: '名称', value: input.name }] }),
  apply: async ({ db, input }) => {
    await db.update(workspaces).set({ name: input.name })
    return { name: input.name }
  },
})
const { tools } = toolbox
// The map is exchanged within the same toolbox object, so whoever holds that object finds the new
// tool by its name. `afterAll` puts the former map back.
Object.assign(toolbox, { tools: new Map([...tools, [rename.name, rename]]) })
afterAll(() => void Object.assign(toolbox, { tools }))

/**
 * The key depends on the name alone: preparing the same name again gives back the same plan,
 * another name makes a new one.
 */
const prepare = (name: string, person = owner) =>
  house.service.database.transact({ workspaceId: owner.workspaceId }, (db) =>
    planFor(
      db,
      { workspaceId: owner.workspaceId, userId: person.id },
      rename,
      { name },
      {
        key: `rename to ${name}`,
        now: house.clock.now,
      },
    ),
  )

it('lets a job prepare a plan for a person, with their rights, until the term of its tool is over', async () => {
  const { action_plan: plan } = await prepare('新公司')
  expect((await prepare('新公司')).action_plan?.id).toBe(plan?.id)
  expect((await confirm(plan?.id)).body.action_plan).toMatchObject({
    status: 'completed',
    output_payload: { name: '新公司' },
  })
  // The log names the tool's title; the new company name must not appear in its description.
  const { body: log } = await house.request('GET /api/audit-logs?entity_type=action_plan', owner)
  expect(log, 'nothing of its content').toMatchObject([{ entity_description: '修改公司名称' }])

  const { action_plan: late } = await prepare('更新的公司')
  // `hours: 1` makes 60 × 60 × 1000 = 3,600,000 milliseconds from the clock of the house.
  expect(Date.parse(late?.expires_at ?? '') - house.clock.now.getTime()).toBe(3_600_000)
  // The term is moved to the present instead of the clock; a plan that expires at this very moment
  // already counts as expired.
  await house.superuser.query('update action_plans set expires_at = $2 where id = $1', [late?.id, house.clock.now])
  expect(await confirm(late?.id)).toMatchObject({ status: 410, body: { action_plan: { status: 'expired' } } })

  const { action_plan: former } = await prepare('旧版本的公司')
  // `{}` lacks the `name` that the payload's schema demands, as a plan would that was stored
  // before the schema changed. It is refused as outdated instead of being applied.
  await house.superuser.query(`update action_plans set input = '{}' where id = $1`, [former?.id])
  expect((await confirm(former?.id)).body).toMatchObject({ code: 'ACTION_PLAN_OUTDATED' })

  const clerk = await house.memberOf(owner.workspaceId, 'finance_specialist')
  // Missing rights come back as an `error` in the result and aren't thrown, so the transaction of
  // the job goes on.
  expect(await prepare('别的公司', clerk)).toMatchObject({ error: expect.stringContaining('没有该操作的权限') })
})

it('keeps each decision with all that an auditor asks for', async () => {
  const decision = async (action: string, outcome: string) =>
    (
      await house.superuser.query('select * from agent_audit_events where action = $1 and decision = $2', [
        action,
        outcome,
      ])
    ).rows[0]
  const common = { site_key: 'main', policy_version: '1' }
  // The confirmation came over HTTP and is noted under the name of the plan, `apply_rename`.
  const confirmed = { resource_type: 'action_plan', auth_channel: 'web_chat', user_id: owner.id, reason_code: null }
  const applied = await decision('apply_rename', 'allow')
  expect(applied).toMatchObject({ ...common, ...confirmed, resource_id: expect.stringMatching(/^[\da-f-]{36}$/) })
  // The refusal came while a job prepared the plan, with no request behind it: hence the channel
  // `service`, and the name of the tool in place of the plan's.
  const refused = { resource_type: 'agent_tool', auth_channel: 'service', reason_code: 'PERMISSION_NOT_GRANTED' }
  expect(await decision('workspace.rename', 'deny')).toMatchObject({ ...common, ...refused })

  const answer = { question: '银行存款还有多少钱', idempotency_key: crypto.randomUUID() }
  await house.request('POST /api/agent/chat', owner, answer, { 'x-zelm-channel': 'mobile_chat' })
  // The key sent with the question is the run's id, which leads to the events of just this
  // question.
  const asked = await house.superuser.query('select action, auth_channel from agent_audit_events where run_id = $1', [
    answer.idempotency_key,
  ])
  // The header decides the channel, and merely reading the accounts leaves an event too.
  expect(asked.rows).toEqual([{ action: 'accounts.query', auth_channel: 'mobile_chat' }])
})
