/*
 * Follows a year's correction through the API, from a bound workbook by way of the portal to the
 * sealed snapshot, and tries what must be refused on the way. The tests share one house and its
 * clock, so each works with companies of its own. openTask brings a new company's task to the
 * stage asked for and returns helpers that send people's decisions and play the machine. Decisions
 * need the task's current version, and a machine must begin a step before it can report on it.
 */
import { expect, it } from 'vitest'
import { buildSubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import { makeSnapshot } from '../../audit/index.ts'
import { newId } from '../../core/ids.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { assistantOf } from '../../testing/assistant.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { correctionsOf, picture, type WorkbookRows } from '../../testing/corrections.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { invoke, confirm } = assistantOf(house)

/**
 * The address has to be set and then confirmed: without a confirmed place the year's task is
 * refused with TAX_LOCATION_PROFILE_MISSING, as a later test shows.
 */
async function openCompany(): Promise<Company> {
  const company = await house.owner()
  const address = `/api/workspaces/${company.workspaceId}`
  await house.request(`PATCH ${address}`, company, { registered_address: '广东省深圳市南山区科技路 1 号' })
  await house.request(`POST ${address}/tax-location/confirm`, company, {})
  return company
}

/**
 * The twenty calls are started before one is awaited, so they really compete. A refusal has to
 * come back as a status, since a single rejected promise would lose the other answers.
 */
const atOnce = <T>(decide: () => Promise<T>): Promise<T[]> => Promise.all(Array.from({ length: 20 }, decide))

/** A task with its workbook bound, as far as `until` says. */
async function openTask(until: 'bound' | 'loaded' | 'confirmed' = 'confirmed', rows?: WorkbookRows) {
  const company = await openCompany()
  const work = correctionsOf(house, company)
  const { body: created } = await work.send('', { fiscal_year: 2025, idempotency_key: newId() })
  const { id } = created
  // Binding goes through the assistant: the tool is invoked first, and the workbook is bound once
  // the person confirms. A test can call this again at a later stage to replace the workbook.
  const bind = async (more?: WorkbookRows) =>
    confirm(
      company,
      await invoke(company, 'tax_correction_tasks.bind_workbook', {
        task_id: id,
        file_url: await work.uploadWorkbook(more),
      }),
    )
  // The version is read just before it is sent, so a 409 from this helper comes from the state of
  // the task and not from an outdated version.
  const decide = (step: string, more: object = {}) =>
    work.read(id).then(({ version }) => work.send(`/${id}/${step}`, { expected_version: version, ...more }))
  // Approves the workbook as it stands now, with its present hash. A test about outdated approvals
  // must send version and hash itself.
  const confirmData = async () => {
    const { workbook } = await work.read(id)
    return decide('confirm-data', { workbook_sha256: workbook?.sha256, confirmation_id: newId() })
  }
  // A new id goes into each picture so that the two differ; a receipt with the same picture before
  // and after is refused.
  const pictures = async () => ({
    before_screenshot: await work.upload(picture(newId())),
    after_screenshot: await work.upload(picture(newId())),
  })
  // The stages build on each other: 'bound' stops before the import, 'loaded' before the approval,
  // and 'confirmed' leaves the portal steps issued.
  await bind(rows)
  if (until !== 'bound') expect((await work.send(`/${id}/import-workbook`)).status).toBe(200)
  if (until === 'confirmed') expect((await confirmData()).status).toBe(200)
  return { ...work, company, id, bind, decide, confirmData, pictures }
}

it('goes from the workbook to the sealed snapshot', async () => {
  const { company, id, decide, confirmData, pictures, send, read, fill } = await openTask('bound')
  const ask = async (what: string) => (await house.request(`GET /api/tax-correction-tasks/${id}/${what}`, company)).body
  // The preflight speaks of a workbook that is bound but not yet loaded; after the import it
  // answers null.
  expect(await ask('workbook-preflight')).toMatchObject({ modelStatus: 'PASS', blockers: [] })
  const { body: loaded } = await send(`/${id}/import-workbook`)
  expect(loaded).toMatchObject({
    status: 'WAITING_FOR_DATA_CONFIRMATION',
    account_reconciliation: { cashDifference: 0, closedAccountDifference: 0 },
    financial_reconciliation: { balanceDifference: 0 },
    tax_authority: '国家税务总局深圳市税务局',
  })
  expect(await ask('workbook-preflight')).toBeNull()
  const { body: confirmed } = await confirmData()
  // Three steps lead to the form, one fills each of its three fields, and one saves. The
  // workbook's fourth field gets no step, because people fill it in themselves.
  expect(confirmed.browser_actions.map((action: { id: string }) => action.id)).toEqual([
    '01 打开 年度申报更正',
    '02 选择 年度申报更正 所属期止 2025-12-31',
    '03 打开 A100000',
    '04 填写 A100000 应纳税所得额 120000.00',
    '05 填写 A100000 应纳所得税额 30000.00',
    '06 填写 A100000 八、实际应纳所得税额 6000.00',
    '07 保存 A100000',
  ])
  // Without a count, fill works through the steps until none is left; a count stops it earlier, as
  // other tests use it.
  const filled = await fill(id)
  expect(filled).toMatchObject({ status: 'WAITING_FOR_SUBMISSION_CONFIRMATION', current_action_id: null })
  // The field left to the person is named with its amount, since the return would be incomplete if
  // it were submitted without it.
  expect(filled.user_handoff?.message).toContain('资产负债表 预付款项 10.00')
  expect(filled.field_mappings.map((field) => field.portal_status)).toEqual([
    '已保存',
    '已保存',
    '已保存',
    '请本人填写',
  ])

  const disclosure = buildSubmissionDisclosure(filled)
  expect(disclosure?.tax_change).toBe(1000)
  const receipt = { receipt_number: 'H-1', ...(await pictures()) }
  // A receipt can't come before the authorization: the same one is refused with 409 here and
  // accepted below, once the person has agreed to the disclosure.
  expect((await decide('submission-receipt', receipt)).status).toBe(409)
  const authorize = (more: object) => decide('confirm-submission', { ...disclosure, confirmation_id: newId(), ...more })
  // The person must agree to the very figure that was disclosed: a change of 27000 in place of
  // 1000 is refused with 422, and nothing is authorized.
  expect((await authorize({ tax_change: 27000 })).status).toBe(422)
  expect((await authorize({})).body.submission_authorization).toBeDefined()
  const same = { ...receipt, after_screenshot: receipt.before_screenshot }
  expect((await decide('submission-receipt', same)).status).toBe(422)
  expect((await decide('submission-receipt', receipt)).body.status).toBe('SUBMITTED')

  const acceptance = { acceptance_number: 'S-1', accepted: true, ...(await pictures()) }
  // Only an accepted return can be recorded as the acceptance result; the refusal leaves the task
  // open for the right one that follows.
  expect((await decide('acceptance-result', { ...acceptance, accepted: false })).status).toBe(422)
  // Acceptance adds an eighth step, a look at the quarterly entry. Until a machine has done it,
  // the availability stays null and the archive is refused with 409.
  expect((await decide('acceptance-result', acceptance)).body).toMatchObject({
    status: 'ACCEPTED',
    quarterly_correction_available: null,
    current_action_id: '08 查看 季度预缴申报 更正入口',
  })
  expect((await decide('archive')).status).toBe(409)
  expect(await fill(id)).toMatchObject({ status: 'ACCEPTED', quarterly_correction_available: true })
  // Archiving only orders the snapshot: the status stays ACCEPTED until the job has run, and a
  // second order in the meantime is refused.
  expect((await decide('archive')).body).toMatchObject({ status: 'ACCEPTED', archive: null, is_archiving: true })
  expect((await decide('archive')).status).toBe(409)
  // A snapshot that failed must not block the task for good, so is_archiving falls back to false
  // and the archive can be ordered again.
  await house.superuser.query(`update audit_snapshots set status = 'failed'`)
  expect(await read(id)).toMatchObject({ status: 'ACCEPTED', archive: null, is_archiving: false })
  expect((await decide('archive')).body.is_archiving).toBe(true)
  expect((await decide('archive')).status).toBe(409)
  // The job makes the snapshot now, and the next read finds the task archived.
  await runJobsDue(house.service, [makeSnapshot])
  const archived = await read(id)
  expect(archived).toMatchObject({ status: 'ARCHIVED', is_archiving: false })
  const { body: snapshot } = await house.request(`GET /api/audit-snapshots/${archived.archive?.snapshot_id}`, company)
  // The eight steps are the seven of the filling and the look at the quarterly entry. With two
  // pictures each, the files come to 1 + 16 + 2 + 2 = 21.
  expect(snapshot).toMatchObject({
    manifest_hash: archived.archive?.manifest_hash,
    manifest: {
      tables: {
        tax_correction_fields: { rowCount: 4 },
        tax_correction_steps: { rowCount: 8 },
        // The workbook, two pictures of each step, receipt and acceptance, and the last look.
        evidence_files: { rowCount: 1 + 2 * 8 + 2 + 2 },
      },
    },
  })
  const events = await ask('events')
  expect(events.at(0).event_type).toBe('task_created')
  // The last event carries the version the task has now, so archiving raised the version and
  // recorded its event together.
  expect(events.at(-1)).toMatchObject({ event_type: 'archived', workflow_version: archived.version })
  // An archived task no longer holds its year, so the same request makes a new task instead of
  // returning the old one.
  const next = await send('', { fiscal_year: 2025, idempotency_key: newId() })
  expect(next.body).toMatchObject({ status: 'IMPORTING' })
  expect(next.body.id).not.toBe(id)
  // The trail goes with its company, and only with it.
  await expect(house.superuser.query('delete from tax_correction_events')).rejects.toThrow('stay as they are')
  expect((await house.request(`DELETE /api/workspaces/${company.workspaceId}`, company)).status).toBe(200)
})

it('keeps what people find wrong in a workbook out of the portal, and lets another one take its place', async () => {
  // Each fault here has its own blocker. The first account comes to 100 + 50 - 30 = 120 and not
  // 121, the second lacks its outflow, and the mapping names one field twice and has no row for
  // the tax. The blockers count the first row given here as row 2.
  const rows: WorkbookRows = {
    账户: [
      ['基本户', '否', '100', '50', '30', '121'],
      ['旧账户', '是', '10', '0', '', '10'],
    ],
    申报映射: [
      ['A100000', '应纳税所得额', '1', '2', '账簿'],
      ['A100000', '应纳税所得额', '1', '2', '账簿'],
    ],
  }
  const { company, id, send, bind, read, fill, begin, decide, confirmData } = await openTask('bound', rows)
  const { body: preflight } = await house.request(`GET /api/tax-correction-tasks/${id}/workbook-preflight`, company)
  expect(preflight.modelStatus).toBe('FAIL')
  expect(preflight.blockers).toEqual([
    '“账户”第 2 行：“基本户”期初加流入减流出为 120.00，与期末 121.00 不符',
    '“账户”第 3 行：缺少“流出”',
    '“申报映射”第 3 行：A100000 应纳税所得额 与第 2 行重复',
    expect.stringContaining('缺少税额行'),
  ])
  // The import makes the same checks as the preflight and answers with the same list, so skipping
  // the preflight gains nothing.
  expect(await send(`/${id}/import-workbook`)).toMatchObject({ status: 422, body: { blockers: preflight.blockers } })

  // Assets of 1000 equal 400 and 600, so the balance holds and cash is the one figure that can be
  // off.
  const figures = (cash: string) => [
    ['货币资金', cash],
    ['资产总额', '1000'],
    ['负债合计', '400'],
    ['所有者权益合计', '600'],
    ['年度平均资产', '900'],
  ]
  // A cent of difference doesn't stop the import, which reports it, but it does stop the approval:
  // confirmData answers 422 until a corrected workbook is bound.
  await bind({ 财务数据: figures('119.99') })
  expect((await send(`/${id}/import-workbook`)).body.account_reconciliation.cashDifference).toBe(0.01)
  expect((await confirmData()).status).toBe(422)
  await bind()
  await send(`/${id}/import-workbook`)
  await confirmData()
  // A machine is at work when the workbook is replaced. The task goes back to IMPORTING without
  // steps, so the machine's result for the old figures is refused with 409.
  const machine = await begin(id)
  expect(await bind()).toMatchObject({ status: 'completed', output_payload: { taskId: id } })
  expect(await read(id)).toMatchObject({
    status: 'IMPORTING',
    workbook: null,
    browser_actions: [],
    current_action_id: null,
  })
  expect((await machine.report()).status).toBe(409)
  await send(`/${id}/import-workbook`)
  await confirmData()
  await fill(id)
  // The authorization was given for the old figures, so binding another workbook must take it
  // away.
  await decide('confirm-submission', { ...buildSubmissionDisclosure(await read(id)), confirmation_id: newId() })
  await bind()
  expect((await read(id)).submission_authorization).toBeUndefined()
  const { body: events } = await house.request(`GET /api/tax-correction-tasks/${id}/events`, company)
  const types = events.map((event: { event_type: string }) => event.event_type)
  // The pattern takes names that begin with workbook_source or end with updated. Five workbooks
  // were bound: two before an import had succeeded, and three in place of one already loaded.
  expect(types.filter((type: string) => /^workbook_source|updated$/.test(type))).toEqual([
    'workbook_source_bound',
    'workbook_source_bound',
    'confirmation_workbook_updated',
    'confirmation_workbook_updated',
    'confirmation_workbook_updated',
  ])
})

it('bridges the assets of the return to those in the books', async () => {
  const { company, id, bind, send } = await openTask('bound')
  // Liabilities are zero and equity equals assets, so the balance sheet holds for whatever amount
  // is passed and the bridge alone is tested.
  const loadWith = async (assets: string, more: string[][] = []) => {
    await bind({
      财务数据: [
        ['货币资金', '120'],
        ['资产总额', assets],
        ['负债合计', '0'],
        ['所有者权益合计', assets],
        ['年度平均资产', '900'],
        ...more,
      ],
    })
    return (await send(`/${id}/import-workbook`)).body.financial_reconciliation.assetBridgeDifference
  }
  // With no opening balances in the books there is nothing to compare with, so the difference is
  // absent and not zero.
  expect(await loadWith('1100000')).toBeUndefined()
  await bookkeeperOf(house).saveOpening(company, [
    ['1002', '1000000', ''],
    ['3001', '', '1000000'],
  ])
  // The return shows 1,100,000 and the books 1,000,000, which leaves 100,000 unexplained. A
  // correction row of 100,000 then closes the gap to 0.
  expect(await loadWith('1100000')).toBe(100_000)
  expect(await loadWith('1100000', [['资产更正额', '100000']])).toBe(0)
})

it('lets one of twenty equal decisions count', async () => {
  const company = await openCompany()
  const { send, read } = correctionsOf(house, company)
  // Each call makes a key of its own, so the single id comes from the rule of one living task per
  // year and not from a repeated key.
  const create = () => send('', { fiscal_year: 2025, idempotency_key: newId() })
  const created = await atOnce(create)
  expect(new Set(created.map(({ body }) => body.id)).size).toBe(1)

  const task = await openTask('loaded')
  const { version, workbook } = await task.read(task.id)
  // All twenty approvals carry the same version and hash, so the first to get through makes the
  // others outdated. confirmData would read anew for each call and hide that.
  const seen = { expected_version: version, workbook_sha256: workbook?.sha256 }
  const decided = await atOnce(() => task.send(`/${task.id}/confirm-data`, { ...seen, confirmation_id: newId() }))
  expect(decided.filter(({ status }) => status === 200)).toHaveLength(1)
  // The losers are told where the task stands by now, not just that they were refused.
  expect(decided.find(({ status }) => status === 409)?.body.message).toContain('门户填报中')
  // The same decision sent again, as after a broken line, gets its first answer.
  const started = await task.begin(task.id)
  // Ending a run gives the queued step a new key, so the second machine begins on the same step
  // with nothing left over from the first.
  await started.interrupt()
  const machine = await task.begin(task.id)
  const reported = await atOnce(() => machine.report())
  // Twenty answers with the version just one above the start mean that one result was counted; a
  // second one would have raised it again.
  expect(reported.map(({ status, body }) => [status, body.version])).toEqual(
    reported.map(() => [200, machine.started.body.version + 1]),
  )
  expect((await task.read(task.id)).browser_actions.filter(({ status }) => status === 'completed')).toHaveLength(1)
  // Twenty requests to create left the task at version 1, so those that lost changed nothing.
  expect(await read(created[0]?.body.id)).toMatchObject({ status: 'IMPORTING', version: 1 })
})

it('takes a silent machine for a dead one, but counts its late result until another one has begun', async () => {
  const { id, begin, read, instruction } = await openTask()
  const slow = await begin(id)
  expect((await read(id)).runtime_run?.status).toBe('active')
  await expect(begin(id)).resolves.toMatchObject({ started: { status: 409 } })
  // The observation after one minute counts as a sign of life, so the ten minutes of silence start
  // from there: one millisecond short of them the run is active, and at the full ten it is
  // interrupted.
  house.later(60_000)
  expect((await slow.observe('before')).status).toBe(200)
  house.later(10 * 60_000 - 1)
  expect((await read(id)).runtime_run?.status).toBe('active')
  house.later(1)
  const { runtime_run: run, version } = await read(id)
  // The version is still that of the start: the silence is worked out on reading and not saved as
  // a change.
  expect([run?.status, version]).toEqual(['interrupted', slow.started.body.version])
  // The next machine is already offered another key, but the step keeps the old one until a run
  // begins with the new. That is why the late result still counts and moves the task on to step
  // 02.
  expect((await instruction(id))?.action.idempotency_key).not.toBe(slow.issued.action.idempotency_key)
  expect((await slow.report()).body.current_action_id).toMatch(/^02/)
})

it('hears nothing more from a machine whose step another one has begun', async () => {
  const { id, begin } = await openTask()
  const dead = await begin(id)
  house.later(10 * 60_000)
  // The silence lets a second machine take over the step. From then on both the run and the key
  // are its own, and the first machine's results and pictures are refused.
  const next = await begin(id, 'resumed', dead.run)
  expect(next.started.status).toBe(200)
  expect((await dead.report()).status).toBe(409)
  expect((await dead.observe('after')).status).toBe(409)
  expect((await next.report()).status).toBe(200)
})

it('fills a field again whose figure the portal does not show', async () => {
  const { id, begin, fill, read, send, instruction, savedFields } = await openTask()
  // Six of the seven steps are done, so the fields are filled in and the save, which reads them
  // back, is next.
  const saving = await fill(id, 6)
  expect(saving.current_action_id).toBe('07 保存 A100000')
  const machine = await begin(id)
  const shown = savedFields(saving, machine.issued) ?? []
  // A field that the step was not issued with is refused with 422. This blocks nothing, so the
  // same machine can still send its real report.
  const foreign = [{ form: 'A100000', field: '营业收入', portal_status: '已保存', note: '1' }]
  expect((await machine.report({ field_updates: foreign })).status).toBe(422)
  // One field is left out and another shows 600.00 instead of 6,000.00; a missing figure counts as
  // wrong just like a different one.
  const [first, , last] = shown
  const { body } = await machine.report({ field_updates: [first, { ...last, note: '600.00' }] })
  const blocked = body.browser_actions.at(-1)
  expect(blocked.status).toBe('blocked')
  expect(blocked.blocker).toContain(
    'A100000 应纳所得税额（应为 30,000.00）、A100000 八、实际应纳所得税额（应为 6,000.00）',
  )
  expect(await instruction(id)).toBeNull()
  const resume = { expected_version: body.version, action_id: blocked.id, resumption_id: newId() }
  const { body: resumed } = await send(`/${id}/resume-visual-action`, resume)
  // The work resumes at step 05, the first of the two wrong fields. Step 04 was read back
  // correctly and isn't repeated, so two fills lead to the save again.
  expect(resumed).toMatchObject({ user_handoff: null, current_action_id: expect.stringMatching(/^05/) })
  const again = await fill(id, 2)
  expect(again.current_action_id).toBe('07 保存 A100000')
  expect((await fill(id)).status).toBe('WAITING_FOR_SUBMISSION_CONFIRMATION')
  expect((await read(id)).browser_actions.every(({ status }) => status === 'completed')).toBe(true)
})

it('begins at the first page again once a login has expired', async () => {
  const { id, begin, fill, send } = await openTask()
  // Steps 01 to 04 are done but nothing is saved yet, so the expired login loses the filled field
  // along with the way to the form.
  await fill(id, 4)
  const machine = await begin(id)
  const { body: stopped } = await machine.stop('当前税务会话尚未认证', { authenticated: false })
  expect(stopped).toMatchObject({
    status: 'WAITING_FOR_AUTH',
    user_handoff: { message: expect.stringContaining('尚未认证') },
  })
  // The report of the stop raised the version, so the interruption is sent with that version, and
  // the resumption with the one after it.
  const { body: interrupted } = await machine.interrupt(stopped.version)
  const resume = { expected_version: interrupted.version, action_id: stopped.current_action_id, resumption_id: newId() }
  expect((await send(`/${id}/resume-visual-action`, resume)).body).toMatchObject({
    status: 'FILLING_PORTAL',
    current_action_id: expect.stringMatching(/^01/),
  })
  expect((await fill(id)).status).toBe('WAITING_FOR_SUBMISSION_CONFIRMATION')
})

it('begins only for a year that has ended, at a confirmed place on the mainland', async () => {
  const create = async (company: Company, year = 2025) => {
    const { status, body } = await correctionsOf(house, company).send('', {
      fiscal_year: year,
      idempotency_key: newId(),
    })
    return [status, body.code]
  }
  // Each case has a new company, so one refusal can't influence another. This one has no confirmed
  // place.
  expect(await create(await house.owner())).toEqual([409, 'TAX_LOCATION_PROFILE_MISSING'])
  const question = { question: '创建 2025 年度报税更正任务', runtime_context: { surface: 'copilot', mode: 'agent' } }
  const told = await house.request('POST /api/agent/chat', await house.owner(), question)
  // In a conversation the same refusal comes as a card that leads to the settings where the place
  // is confirmed.
  expect(told.body.result_cards).toMatchObject([{ title: '税务所在地', href: '/settings/workspace/general' }])
  // 2025 is accepted and 2026 refused, so the house's clock stands in 2026: the running year
  // hasn't ended yet.
  expect(await create(await openCompany(), 2026)).toEqual([422, 'FISCAL_YEAR_OPEN'])
  expect(await create(await house.owner('HK'))).toEqual([409, 'JURISDICTION_TAX_MISMATCH'])
})

it('is made, bound and found again in a conversation, also without a model', async () => {
  const company = await openCompany()
  const { read, send, upload, uploadWorkbook } = correctionsOf(house, company)
  const say = async (question: string, more: object = {}) => {
    const context = { runtime_context: { surface: 'copilot', mode: 'agent' } }
    const { body } = await house.request('POST /api/agent/chat', company, { question, ...context, ...more })
    return body
  }
  // A payment that waits for an answer hears none of it.
  const open = await say('支付办公费 300 元')
  // The request goes into the chat where the payment is still open, so it could be mistaken for
  // the answer to that question.
  const place = { session_id: open.session_id, chat_id: open.chat_id }
  const made = await say('我要更正去年的企业所得税年度申报', place)
  // The answer carries the blank workbook as a link, which is fetched here without a company.
  const [, address] = /\[下载空白底稿\]\((.+?)\)/.exec(made.answer) ?? []
  const { status, headers } = await house.request(`GET ${address}`)
  expect([status, headers.get('content-type')]).toEqual([200, expect.stringContaining('spreadsheetml')])
  // The conversation only proposes the task; its id comes with the confirmation.
  const { taskId } = (await confirm(company, made)).output_payload
  const { session_id, chat_id } = made
  const bound = await say('请把这份底稿绑定到更正任务', {
    session_id,
    chat_id,
    attachment_urls: [await uploadWorkbook()],
  })
  expect(bound.answer).not.toContain('未识别')
  // A table of another type gets no plan, and the answer names the file. The earlier plan outlives
  // this and is confirmed afterwards.
  const table = await upload(new File(['账户'], '新底稿.csv', { type: 'text/csv' }))
  const other = await say('绑定底稿', { session_id, chat_id, attachment_urls: [table] })
  expect([other.action_plan, other.answer]).toEqual([undefined, expect.stringContaining('“新底稿.csv”不是 .xlsx')])
  await confirm(company, bound)
  expect((await read(taskId)).workbook_source).not.toBeNull()
  // With a second living task, a workbook sent without a year could belong to either, so the
  // assistant asks.
  await send('', { fiscal_year: 2024, idempotency_key: newId() })
  const attachment_urls = [await uploadWorkbook()]
  const unclear = await say('绑定底稿', { attachment_urls })
  // The answer suggests a sentence in quotation marks. It is taken from there and sent back, to
  // show that following the advice works as well as naming the year in one's own words.
  const [, asked = ''] = /（2024、2025 年度），.*“(.+?)”/.exec(unclear.answer) ?? []
  for (const sentence of [asked, '请把这份底稿绑定到 2024 年度的更正任务']) {
    const { action_plan: plan } = await say(sentence, { attachment_urls })
    expect(plan.preview_payload.summary).toContain('2024 年度')
  }
  expect((await say('2025 年度报税更正任务到哪一步了？')).result_cards).toEqual([
    {
      kind: 'query_result',
      id: taskId,
      title: '2025 年度报税更正',
      summary: '载入底稿',
      href: `/agent?task=${taskId}`,
    },
  ])
  // A member who may only view can still open the workbook that someone else bound.
  const viewer = await house.memberOf(company.workspaceId, 'viewer')
  const { body: opened } = await house.request('POST /api/storage/access-url', viewer, {
    url: (await read(taskId)).workbook_source?.file_url,
  })
  expect(opened.url).toContain('/uploads/')
})
