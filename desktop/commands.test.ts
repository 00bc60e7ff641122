/*
 * Runs the agent's commands through `runCommand` against a real `LocalPolicy` in a temporary
 * folder. `isAllowed` plays the person's answer, and `questions` collects what they were shown.
 * The confirmations are tried with both answers, so that the difference comes from `ask` alone.
 */
import { mkdirSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import type { LocalAgent } from './agent.ts'
import type { Proposed } from './approval.ts'
import { agentCommands, runCommand } from './commands.ts'
import { LocalPolicy } from './policy.ts'
import type { LocalRuns } from './runs.ts'

const folder = temporaryFolder('commands')
afterAll(folder.remove)

it('opens folders and allows acts only by the word of the person, whatever the page says of it', async () => {
  const root = join(realpathSync(folder.path), 'books')
  mkdirSync(root)
  const policy = new LocalPolicy(join(folder.path, 'shell'))
  const waiting = [{ id: 'act-1', permission: 'bash', patterns: ['rm -r .'] }]
  const agent = { permissions: async () => waiting } as unknown as LocalAgent
  const questions: Proposed[] = []
  let isAllowed = false
  const ask = async (question: Proposed) => {
    questions.push(question)
    return isAllowed
  }
  // Of the agent only `permissions` is there, and the runs are empty: none of the commands called
  // here touches more.
  const handlers = agentCommands(agent, {} as LocalRuns, policy, async () => root, ask)
  const call = async (command: string, details: object) =>
    // biome-ignore lint/suspicious/noExplicitAny: replies of every kind
    (await runCommand(handlers, command, details, () => {})) as any

  const open = async () => {
    const { requestId } = await call('local_preview_directory', { path: root })
    return call('local_confirm_directory', { requestId })
  }
  await expect(open()).rejects.toThrow('您没有允许')
  expect(policy.status().grants).toEqual([])
  isAllowed = true
  expect((await open()).grants).toMatchObject([{ root, capabilities: ['read'] }])

  const request = async (operation?: string) =>
    (await call('local_request_confirmation', { path: root, capability: 'execute', reason: '查看', operation })).id
  // The page claims `approved: true` even while the person refuses, and the result must follow the
  // person.
  const raise = async () => call('local_confirm_action', { id: await request(), approved: true })
  const approve = async (operation: string) =>
    call('local_approve_action', { id: await request(operation), approved: true })
  isAllowed = false
  expect([await raise(), await approve('act-1')]).toEqual([false, false])
  isAllowed = true
  expect([await raise(), await approve('act-1'), await approve('another')]).toEqual([true, true, false])
  // Opening asks twice, refused and then allowed; the two rounds of `raise` and `approve` ask four
  // times. No question is put for `another`, which isn't among the waiting acts, so it stays at
  // six.
  expect(questions.map(({ act }) => act)).toEqual([root, root, root, 'bash\nrm -r .', root, 'bash\nrm -r .'])
})
