import { expect, it } from 'vitest'
import { buildSubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import { makeSnapshot } from '../../audit/index.ts'
import { newId } from '../../core/ids.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { assistantOf } from '../../testing/assistant.ts'
import type { Company } from '../../testing/books.ts'
import { correctionsOf, picture, type WorkbookRows } from '../../testing/corrections.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { invoke, confirm } = assistantOf(house)

async function openCompany(): Promise<Company> {
  const company = await house.owner()
  const address = `/api/workspaces/${company.workspaceId}`
  await house.request(`PATCH ${address}`, company, { registered_address: '广东省深圳市南山区科技路 1 号' })
  await house.request(`POST ${address}/tax-location/confirm`, company, {})
  return company
}

/** A task with its workbook bound, as far as `until` says. */
async function openTask(until: 'bound' | 'loaded' | 'confirmed' = 'confirmed', rows?: WorkbookRows) {
  const company = await openCompany()
  const work = correctionsOf(house, company)
  const { body: created } = await work.send('', { fiscal_year: 2025, idempotency_key: newId() })
  const { id } = created
  const bind = async (more?: WorkbookRows) =>
    confirm(
      company,
      await invoke(company, 'tax_correction_tasks.bind_workbook', {
        task_id: id,
        file_url: await work.uploadWorkbook(more),
      }),
    )
  const decide = (step: string, more: object = {}) =>
    work.read(id).then(({ version }) => work.send(`/${id}/${step}`, { expected_version: version, ...more }))
  const confirmData = async () => {
    const { workbook } = await work.read(id)
    return decide('confirm-data', { workbook_sha256: workbook?.sha256, confirmation_id: newId() })
  }
  const pictures = async () => ({
    before_screenshot: await work.upload(picture(newId())),
    after_screenshot: await work.upload(picture(newId())),
  })
  await bind(rows)
  if (until !== 'bound') expect((await work.send(`/${id}/import-workbook`)).status).toBe(200)
  if (until === 'confirmed') expect((await confirmData()).status).toBe(200)
  return { ...work, company, id, bind, decide, confirmData, pictures }
}

it('goes from the workbook to the sealed snapshot', async () => {
  const { company, id, decide, confirmData, pictures, send, read, fill } = await openTask('bound')
  const ask = async (what: string) => (await house.request(`GET /api/tax-correction-tasks/${id}/${what}`, company)).body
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
  expect(confirmed.browser_actions.map((action: { id: string }) => action.id)).toEqual([
    '01 打开 年度申报更正',
    '02 选择 年度申报更正 所属期止 2025-12-31',
    '03 打开 A100000',
    '04 填写 A100000 应纳税所得额 120000.00',
    '05 填写 A100000 应纳所得税额 30000.00',
    '06 填写 A100000 八、实际应纳所得税额 6000.00',
    '07 保存 A100000',
  ])
  const filled = await fill(id)
  expect(filled).toMatchObject({ status: 'WAITING_FOR_SUBMISSION_CONFIRMATION', current_action_id: null })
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
  expect((await decide('submission-receipt', receipt)).status).toBe(409)
  const authorize = (more: object) => decide('confirm-submission', { ...disclosure, confirmation_id: newId(), ...more })
  expect((await authorize({ tax_change: 27000 })).status).toBe(422)
  expect((await authorize({})).body.submission_authorization).toBeDefined()
  const same = { ...receipt, after_screenshot: receipt.before_screenshot }
  expect((await decide('submission-receipt', same)).status).toBe(422)
  expect((await decide('submission-receipt', receipt)).body.status).toBe('SUBMITTED')

  const acceptance = { acceptance_number: 'S-1', accepted: true, ...(await pictures()) }
  expect((await decide('acceptance-result', { ...acceptance, accepted: false })).status).toBe(422)
  expect((await decide('acceptance-result', acceptance)).body).toMatchObject({
    status: 'ACCEPTED',
    quarterly_correction_available: null,
    current_action_id: '08 查看 季度预缴申报 更正入口',
  })
  expect((await decide('archive')).status).toBe(409)
  expect(await fill(id)).toMatchObject({ status: 'ACCEPTED', quarterly_correction_available: true })
  expect((await decide('archive')).body).toMatchObject({ status: 'ACCEPTED', archive: null, is_archiving: true })
  expect((await decide('archive')).status).toBe(409)
  await runJobsDue(house.service, [makeSnapshot])
  const archived = await read(id)
  expect(archived).toMatchObject({ status: 'ARCHIVED', is_archiving: false })
  const { body: snapshot } = await house.request(`GET /api/audit-snapshots/${archived.archive?.snapshot_id}`, company)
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
  expect(events.at(-1)).toMatchObject({ event_type: 'archived', workflow_version: archived.version })
  const next = await send('', { fiscal_year: 2025, idempotency_key: newId() })
  expect(next.body).toMatchObject({ status: 'IMPORTING' })
  expect(next.body.id).not.toBe(id)
})
