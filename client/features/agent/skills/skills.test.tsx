/*
 * Runs the dock's skill panel against a fake service and the real agent state, from suggestion to
 * selection, pinning, failure and stopping. Typing is done by changing the draft in that state,
 * because the panel reads its goal there and has no input of its own. What was sent, what is shown
 * and what the state holds are then compared.
 */
import { act, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { WorkspaceSkillManifests } from '#domain/agent/skills/workspace-skills.ts'
import { agentState, changeDraft, openFor, setAgentState } from '../state/state.ts'
import { DockSkills } from './dock-skills.tsx'

/**
 * Has to be the manifest with the id below: the panel works with this object, while the expected
 * paths and selections are built from the id.
 */
const [skill] = WorkspaceSkillManifests
const id = 'accounting-invoice-bank-reconciliation'
/**
 * Available and lacking nothing unless told otherwise; a test passes only the parts that differ.
 */
const suggestion = (availability: object = {}, preference?: object) => ({
  skill,
  preference,
  reasons: ['提到发票', '常用'],
  availability: { state: 'available', missingContext: [], missingCapabilities: [], ...availability },
})
/**
 * Has no selection, which the panel turns into the empty list expected in the request.
 */
const page = { routeKey: 'invoice' } as PageDescriptor
/**
 * Wrapped in act so that React has drawn the new draft before the next step.
 */
const type = (text: string) => act(() => changeDraft({ text }))

beforeEach(() => openFor(null))

it('asks once when the writer pauses, and uses the chosen skill for the next question', async () => {
  const sent = serve({ 'POST /api/agent/skills/resolve': () => json({ recommendations: [suggestion()] }) })
  const { user } = openScreen(<DockSkills page={page} />)
  // The three texts follow each other well within the pause of 250 ms, so only the last one is
  // sent.
  for (const text of ['核', '核对', '核对发票']) type(text)
  await user.click(await screen.findByRole('button', { name: '下次使用' }))
  expect(sent.map(({ body }) => body)).toEqual([
    { goal: '核对发票', page_context: { routeKey: 'invoice', selection: [] } },
  ])
  expect(agentState().contextProfile.skills).toEqual([{ id, source: 'cloud', version: '1.0.0' }])
  expect(screen.getByRole('button', { name: '已选择' }).getAttribute('aria-disabled')).toBe('true')
  // With the draft empty the suggestions give way to the chosen skill. As no answer is under way,
  // its button takes back the choice and stops nothing.
  type('')
  await screen.findByText('正在使用：发票与资金核对')
  await user.click(screen.getByRole('button', { name: '取消选择' }))
  expect(agentState().contextProfile.skills).toEqual([])
})

it('says what a skill lacks, and keeps it switched on or off when it is pinned', async () => {
  // Serves as the memory of the fake service: saving writes it, and the next request for
  // suggestions answers with it.
  let preference = { pinned: false, disabled: true }
  const lacking = {
    state: 'needs_context',
    missingContext: ['financial_evidence', 'legal_case'],
    missingCapabilities: ['x'],
  }
  serve({
    'POST /api/agent/skills/resolve': () => json({ recommendations: [suggestion(lacking, preference)] }),
    [`PUT /api/agent/skills/${id}/preference`]: ({ body }) => {
      preference = body as typeof preference
      return json({ preference })
    },
  })
  // Without a page the request carries the goal alone.
  const { user } = openScreen(<DockSkills page={null} />)
  type('发票')
  await screen.findByText('打开相关业务后可用：发票、银行流水或账簿资料、当前案件资料')
  screen.getByText('需要管理员开放：x')
  expect(screen.queryByRole('button', { name: '下次使用' })).toBeNull()
  await user.click(screen.getByRole('button', { name: '设为常用' }))
  await screen.findByRole('button', { name: '取消常用' })
  expect(preference).toEqual({ pinned: true, disabled: true })
})

it('says that nothing is loaded where no suggestions can be had', async () => {
  // No route answers here, so the request for suggestions fails, and as it is not retried the
  // message soon appears.
  serve({})
  openScreen(<DockSkills page={null} />)
  type('发票')
  await screen.findByText('专业能力建议暂不可用；不会自动加载任何专业指令。')
})

it('stops the skill of the answer under way', async () => {
  const sent = serve({ [`POST /api/agent/runs/r/skills/${id}/stop`]: () => json({ success: true }) })
  // Nothing is typed or chosen, which is what makes the panel turn to the skill of the running
  // answer.
  setAgentState({ activeRunId: 'r', activeSkill: { id, source: 'cloud' } })
  const { user } = openScreen(<DockSkills page={null} />)
  await user.click(screen.getByRole('button', { name: '停止当前运行' }))
  // The click handler does not wait for the stopping, so the request is looked for until it turns
  // up.
  await waitFor(() => expect(pathsOf(sent)).toEqual([`POST /api/agent/runs/r/skills/${id}/stop`]))
})
