/*
 * Follows names from the records that hold them to the learning page. They are planted in the
 * tables, texts containing them are posted as vouchers and given to `learnFrom`, the jobs run, and
 * the page is read back. All of it shares one house and one company, and the order counts: the
 * names have to be stored before anything is learnt, and the jobs have to run before the page is
 * read.
 */
import { expect, it } from 'vitest'
import { newId } from '../../core/ids.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { learnFrom, learnText } from '../cases/cases.ts'
import { learnFromBooks } from '../job.ts'

const house = await openHouse()
const company = await house.owner()

/** A record of any kind with a name in it; whatever else it has to hold is made up. */
async function know(table: string, column: string, name: string | object): Promise<void> {
  // Asks the catalogue which columns must be given a value, so the table below needs types only
  // and no column names.
  const { rows } = await house.superuser.query(
    `select column_name as name, data_type as type from information_schema.columns
     where table_name = $1 and is_nullable = 'NO' and column_default is null`,
    [table],
  )
  const madeUp: Record<string, unknown> = {
    uuid: newId(),
    date: '2026-12-01',
    boolean: false,
    jsonb: {},
    text: newId(),
    ARRAY: '{}',
  }
  // A type that `madeUp` doesn't list gets 1. The workspace and the name are set afterwards and so
  // replace whatever was made up for them.
  const values = new Map<string, unknown>(rows.map((row) => [row.name, madeUp[row.type] ?? 1]))
  values.set('workspace_id', company.workspaceId).set(column, name)
  // A Map keeps its order, so columns, marks and values line up: three columns give $1, $2, $3.
  const marks = [...values].map((_, place) => `$${place + 1}`)
  await house.superuser.query(`insert into ${table} (${[...values.keys()]}) values (${marks})`, [...values.values()])
}

/** By the kind of record that knows them. */
const known: [table: string, column: string, name: string][] = [
  ['partners', 'name', '老王家具'],
  ['partners', 'contact_person', '王建国'],
  ['employees', 'name', '韩梅梅'],
  ['labor_contracts', 'employee_name', '李雷'],
  ['labor_persons', 'name', '欧阳锋'],
  ['withheld_income', 'payee_name', '赵敏'],
  ['contracts', 'party_a', '禾木（杭州）家居'],
  ['contracts', 'party_b', 'Blue Harbour'],
  ['contracts', 'counterparty_contact', '周芷若'],
  ['demand_letters', 'debtor_name', '星河物流'],
  ['business_vat_invoices', 'buyer_name', '晨光文具店'],
  ['business_vat_invoices', 'seller_name', '滴滴出行'],
  ['bank_transactions', 'counterparty', '东升五金'],
  ['bank_accounts', 'account_holder', '张无忌'],
  ['related_parties', 'legal_name', '海螺控股'],
  ['data_transfers', 'recipient_name', 'Nimbus'],
]

it('learns no name that the company knows, no number and no amount', async () => {
  // In this role Postgres skips ordinary triggers, foreign key checks among them, so made-up ids
  // need not point to a real row.
  await house.superuser.query('set session_replication_role = replica')
  for (const record of known) await know(...record)
  await know('partners', 'name', '无锡玄铁贸易有限公司')
  await know('expense_items', 'invoice_metadata', { seller_name: '如家旅店' })
  await house.superuser.query('set session_replication_role = default')
  await house.superuser.query(`update workspaces set legal_representative = '任我行' where id = $1`, [
    company.workspaceId,
  ])
  await house.superuser.query(`update users set name = '林平之' where id = $1`, [company.id])
  // 玄铁 is stored only within the full company name, so finding it takes the search for short
  // names.
  const names = [...known.map(([, , name]) => name), '如家旅店', '任我行', '林平之', '玄铁']

  const texts = [
    ...names.map((name, place) => `支付${name} ${place + 1} 月费用 ${place}12,300.50 元`),
    '支付韩 梅梅工资，付 禾木(杭州)家居 与 BLUE HARBOUR 尾款叁仟伍佰元整',
    '退还押金三千五百，合同 HT-2026/018，账号 6222 0200 1234，电话 138-0013-8000，税率百分之六',
    '支付 ４５６ 元给 wang@example.com',
    '支付玄铁贸易样品费',
  ]
  for (const description of texts) {
    const voucher = await voucherOf(house, company, [
      ['5602', '30', ''],
      ['1002', '', '30'],
    ])
    const { body } = await house.request('POST /api/journal-entries', company, { ...voucher, description })
    await bookkeeperOf(house).postDraft(company, body.id)
  }
  await house.database.transact({ ...company, now: house.clock.now }, async (db) => {
    // With its voucher, each text is learnt three times. The 20 names and 4 further texts make 24,
    // hence 72 cases, which fit on a page that lists up to 100.
    for (const action of ['expense_claim_submitted', 'contract_review_confirmed'] as const)
      for (const text of texts) await learnFrom(db, { action, recordId: newId(), text })
  })
  await runJobsDue(house.service, [learnFromBooks, learnText])

  const { body } = await house.request('GET /api/workspace-learning', company)
  const learnt: string[] = [
    ...body.cases.map(({ summary }: { summary: string }) => summary),
    ...body.habits.map(({ habit_key }: { habit_key: string }) => habit_key),
  ]
  expect(body.cases).toHaveLength(3 * texts.length)
  expect(body.habits.length).toBeGreaterThan(2)
  for (const text of learnt) {
    // The verb has to survive, or a summary with everything hidden would pass as well.
    expect(text).toMatch(/支付|退还/)
    expect(text).not.toMatch(/\p{N}|[叁仟伍佰]|三千|@/u)
    for (const name of names)
      expect(text.replace(/\s/g, '').toLowerCase()).not.toContain(name.replace(/\s/g, '').toLowerCase())
  }
})
