/*
 * Tests the skill requests over HTTP, and what a chosen skill does to the conversation with the
 * model. The tests share one house, one owner and the scripted model, whose `asked` holds the
 * requests it got and whose `script` holds replies prepared for it. Their order matters: the last
 * test switches the reconciliation skill off for the owner, which the earlier ones need switched
 * on.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { WorkspaceSkillManifests } from '#domain/agent/skills/workspace-skills.ts'
import { pageNameFor } from '#domain/pages.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { calls, says, scriptedModel } from '../../testing/scripted-model.ts'

const { script, asked, settings } = await scriptedModel(() => says('好的。'))
const house = await openHouse(settings)
const owner = await house.owner()
const reconciliation = 'accounting-invoice-bank-reconciliation'

const skillsOf = async (caller: Caller): Promise<Record<string, string>> =>
  Object.fromEntries(
    (await house.request('GET /api/agent/skills', caller)).body.skills.map(
      // biome-ignore lint/suspicious/noExplicitAny: an answer of the service
      ({ skill, availability }: any) => [skill.id, availability.state],
    ),
  )
/**
 * Without a route key no page context is sent at all, so the page adds neither rank nor reason.
 */
const suggest = async (caller: Caller, goal: string, routeKey?: string) =>
  (
    await house.request('POST /api/agent/skills/resolve', caller, {
      goal,
      ...(routeKey && { page_context: { routeKey, selection: [] } }),
    })
  ).body.recommendations
const prefer = (caller: Caller, skill: string, preference: object) =>
  house.request(`PUT /api/agent/skills/${skill}/preference`, caller, preference)

it('lists skills whose tools the product lacks, offers none of them, and lets people switch them off', async () => {
  expect(await skillsOf(owner)).toMatchObject({ 'litigation-case-intake': 'catalog_only' })
  // The state is looked at before the words, so even a request from the page `litigation` gets
  // nothing.
  expect(await suggest(owner, '整理当事人和争点', 'litigation')).toEqual([])
  await prefer(owner, 'litigation-case-intake', { pinned: false, disabled: true })
  // A person's own switch is told in preference to `catalog_only`.
  expect(await skillsOf(owner)).toMatchObject({ 'litigation-case-intake': 'disabled' })
})

it('has instructions for every skill, which name only pages that there are', () => {
  const documents = WorkspaceSkillManifests.flatMap(({ instructionRef = '', resourceRefs }) => [
    instructionRef,
    ...resourceRefs,
  ])
  // Keeps the loop from passing over an empty list. A document that two skills name counts twice,
  // and the number changes with the manifests.
  expect(documents).toHaveLength(7)
  for (const document of documents) {
    const text = readFileSync(new URL(`../../../${document}`, import.meta.url), 'utf8')
    // Finds Markdown links whose target begins with a slash; the label has to be the name of that
    // page.
    for (const [, label, path = ''] of text.matchAll(/\[([^\]]+)\]\((\/[^)]*)\)/g))
      expect(pageNameFor(path)).toBe(label)
  }
})

it('suggests by the words of the request, the page and the right to what it needs', async () => {
  // The reason lists the words in the order of the manifest, not in that of the request, where 发票
  // comes first.
  expect(await suggest(owner, '请核对发票和银行流水', 'invoice')).toMatchObject([
    {
      skill: { id: reconciliation },
      availability: { state: 'available' },
      reasons: ['提到银行流水、发票', '适合当前页面'],
    },
  ])
  // A skill that lacks only its context is still offered, and says what is missing.
  expect(await suggest(owner, '发票', 'payroll')).toMatchObject([
    { availability: { state: 'needs_context', missingContext: ['financial_evidence'] } },
  ])
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  expect(await suggest(lawyer, '发票')).toMatchObject([
    { availability: { state: 'needs_authorization', missingCapabilities: expect.arrayContaining(['invoices.query']) } },
  ])
  expect(await suggest(owner, '今天天气')).toEqual([])
  // The skill isn't meant for this jurisdiction, so it is `catalog_only` there and the matching
  // word doesn't help.
  expect(await suggest(await house.owner('HK'), '发票')).toEqual([])
})

it('knows the tax office of a company by the place where it pays its taxes', async () => {
  const company = await house.owner()
  expect(await skillsOf(company)).toMatchObject({ 'tax-filing-generic': 'needs_context' })
  // Only the place changes between the two checks, so it alone makes `tax_authority` available.
  await house.superuser.query(
    `update workspaces set tax_location = '{"tax_location_administrative_division_code": "440305"}' where id = $1`,
    [company.workspaceId],
  )
  expect(await skillsOf(company)).toMatchObject({ 'tax-filing-generic': 'available' })
})

it('keeps what each person likes, and offers nothing that they have switched off', async () => {
  const member = await house.memberOf(owner.workspaceId, 'finance_specialist')
  await prefer(member, reconciliation, { pinned: true, disabled: false })
  // The pin adds a reason, but the word 对账 is what brings the skill in.
  expect(await suggest(member, '对账')).toMatchObject([{ preference: { pinned: true }, reasons: ['提到对账', '常用'] }])
  // Still pinned, so this shows that being switched off outweighs the pin.
  await prefer(member, reconciliation, { pinned: true, disabled: true })
  expect(await suggest(member, '对账')).toEqual([])
  expect(await skillsOf(member)).toMatchObject({ [reconciliation]: 'disabled' })
  // The preference belongs to the person: a colleague in the same workspace keeps the skill. The
  // list names no page, so the assistant's own counts.
  expect(await skillsOf(owner)).toMatchObject({ [reconciliation]: 'available' })
  expect((await prefer(member, 'unknown', { pinned: true, disabled: false })).status).toBe(404)
})

const ask = (question: string, idempotency_key = crypto.randomUUID()) =>
  house.request('POST /api/agent/chat', owner, {
    question,
    idempotency_key,
    context_envelope: { enabled_slots: [], skills: [{ id: reconciliation, source: 'cloud' }] },
  })
const labelsOf = (answer: { structured_events: { label?: string }[] }) =>
  answer.structured_events.flatMap(({ label }) => label ?? [])

it('gives the instructions of a chosen skill to the model, until somebody stops it', async () => {
  // Emptied so that the indexes below count this test's requests only.
  asked.length = 0
  const run = crypto.randomUUID()
  let goOn = (_: object[]) => {}
  // A reply that stays open holds the run in its first turn until `goOn` is called, which leaves
  // time to stop the skill.
  script.push(
    new Promise((done) => {
      goOn = done
    }),
  )
  const waiting = ask('核对本月', run)
  // Waits until the model has been asked; an earlier stop could take the skill away before its
  // instructions were ever sent.
  await expect.poll(() => asked.length).toBe(1)
  expect(asked[0]?.messages[0]?.content).toMatch(/发票与资金核对[\s\S]*核对步骤[\s\S]*核对表/)
  expect((await house.request(`POST /api/agent/runs/${run}/skills/${reconciliation}/stop`, owner)).status).toBe(200)
  // A tool call rather than text, so that the model is asked a second time and the change can
  // show.
  goOn(calls('accounting_periods-query', {}))
  const { body } = await waiting
  // The prompt itself must still be there; otherwise the next check would pass on an empty message
  // too.
  expect(asked[1]?.messages[0]?.content).toContain('财务助手')
  expect(asked[1]?.messages[0]?.content).not.toContain('核对步骤')
  // The answer still tells that the skill was used, although it was stopped on the way.
  expect(labelsOf(body)).toContain('按“发票与资金核对”处理')
})

it('says so where a chosen skill is switched off by now', async () => {
  asked.length = 0
  // The question below still names the skill, so the preference has to be looked up while the run
  // is worked on.
  await prefer(owner, reconciliation, { pinned: false, disabled: true })
  const { body } = await ask('核对本月')
  expect(asked[0]?.messages[0]?.content).not.toContain('核对步骤')
  expect(labelsOf(body)).toEqual(['没有使用“发票与资金核对”：目前不可用'])
})
