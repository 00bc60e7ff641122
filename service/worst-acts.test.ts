import { expect, it } from 'vitest'
import { runJobsDue } from './core/jobs/jobs.ts'
import { jobs } from './jobs.ts'
import { bankOf } from './testing/bank.ts'
import { readHalts } from './testing/halts.ts'
import { openHouse } from './testing/house.ts'

const house = await openHouse()
const { superuser } = house
const { openAccount } = bankOf(house)
type Company = Awaited<ReturnType<typeof house.owner>>

const upload = (caller: Company, name: string, text: string) => house.upload(caller, name, text)

/** Contracts whose originals have been read into so many short clauses. */
async function contractOf(company: Company, clauses: number, text: string): Promise<string> {
  const { rows } = await superuser.query(
    `with file as (
       insert into files (workspace_id, id, bucket, name, title, type, size, sha256, created_by, created_at)
       select $1, gen_random_uuid(), 'x', $3, 'x', 'text/plain', 1, $3, $2, now() returning bucket, name, sha256
     ) insert into contracts (workspace_id, id, draft_id, title, contract_type, party_a, party_b, currency, auto_renewal, renewal_notice_days, alert_days, status, extraction, file_url, created_by, created_at, updated_at)
       select $1, gen_random_uuid(), gen_random_uuid(), 'x', 'other', 'a', 'b', 'CNY', false, 30, '{}', 'active', '{}', bucket || name, $2, now(), now() from file returning id`,
    [company.workspaceId, company.id, text],
  )
  void clauses
  return rows[0].id
}
void contractOf

const chinese = (length: number) => '三'.repeat(length)

async function invoicesAndLines(company: Company) {
  const account = await openAccount(company)
  await superuser.query(
    `insert into business_vat_invoices (workspace_id, id, direction, invoice_type, invoice_format, invoice_number, issue_date,
       seller_name, buyer_name, amount_excl_tax, tax_rate, tax_amount, amount_incl_tax, status)
     select $1, gen_random_uuid(), 'input', 'vat_special', 'fully_digital', n::text, date '2026-01-01' + n % 300,
       '禾木', '本公司', 10000, 0, 0, 10000, 'normal' from generate_series(1, 5000) n`,
    [company.workspaceId],
  )
  await superuser.query(
    `insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, counterparty)
     select $1, gen_random_uuid(), $2, date '2026-01-01' + n % 300, 'debit', 10000, 'CNY', '禾木' from generate_series(1, 20000) n`,
    [company.workspaceId, account],
  )
}

const acts: Record<string, (company: Company) => Promise<() => Promise<unknown>>> = {
  'payments of invoices': async (company) => {
    await invoicesAndLines(company)
    return async () => {
      for (const auto_create of [false, true]) {
        const { status, body } = await house.request('POST /api/reconciliation-matches/auto-match', company, {
          auto_create,
        })
        process.stderr.write(`${status} ${JSON.stringify(body).slice(0, 200)}\n`)
      }
    }
  },
  'review of a text': async (company) => {
    const { url } = await upload(company, '合同.txt', chinese(1_000_000))
    return async () => {
      const { status, body } = await house.request('POST /api/agent/chat', company, {
        question: '审查',
        module: 'contract_review',
        attachment_urls: [url],
        request_id: crypto.randomUUID(),
      })
      process.stderr.write(`${status} ${JSON.stringify(body).slice(0, 200)}\n`)
      await runJobsDue(house.service, jobs)
    }
  },
  ...Object.fromEntries(
    [
      '三',
      '三十',
      '1',
      '1,',
      '付 ',
      '甲方',
      '收到货款',
      '12月',
      '￥1',
      'a@',
      '公司',
      'Co ',
      '税 ',
      ' ',
      '\n',
      '《',
      '的',
      '发票号码 ',
      '支付 1',
    ].map((text) => [
      `question ${JSON.stringify(text)}`,
      async (company: Company) => async () => {
        const question = `记账 ${text.repeat(19_900 / text.length)}`
        const { status, body } = await house.request('POST /api/agent/chat', company, { question })
        process.stderr.write(`${status} ${JSON.stringify(body).slice(0, 100)}\n`)
      },
    ]),
  ),
}

it.each(Object.entries(acts))('%s', async (_, prepare) => {
  const company = await house.owner()
  const act = await prepare(company)
  const halts = readHalts()
  await act()
  expect(halts()).toEqual([])
})
