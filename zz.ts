/*
 * Starts the built service as a child process, signs in and calls its reading endpoints, then
 * prints the requests during which the service logged a halt or answered with 500 or more. With
 * the argument fill, it first inserts many rows over its own database connection. The ids it reads
 * from the database go into the paths, query and body of the requests. The child's collected
 * output serves twice: to know when the service is up, and to find the halts of each request.
 */
import { spawn } from 'node:child_process'
import { createWriteStream } from 'node:fs'
import { join } from 'node:path'
import pg from 'pg'
import { routes } from '#service/routes.ts'
import { runningPostgres } from './tools/product-database.ts'
const folder = '/tmp/data-halts'
/**
 * stdout is piped because the script reads it; stderr goes straight to the terminal.
 */
const child = spawn(process.execPath, ['--enable-source-maps', '.build/service/main.js'], { env: { ...process.env, DATA_DIR: folder, PORT: '9110', HOST: '127.0.0.1', PROCESSES: '1', NODE_ENV: 'production' }, stdio: ['ignore', 'pipe', 'inherit'] })
let said = ''
child.stdout.on('data', (d) => { said += d })
// Signing in has to wait until the service has printed an address.
while (!said.includes('http:')) await new Promise((r) => setTimeout(r, 200))
const url = 'http://127.0.0.1:9110'
const login = await (await fetch(url + '/api/auth/login', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ email: 'halts@example.com', password: 'halts-halts-1' }) })).json() as any
/**
 * The same folder as the child's DATA_DIR, so both work on one database.
 */
const sql = new pg.Client({ ...(await runningPostgres(join(folder, 'postgres'))), database: 'zelmora' })
await sql.connect()
const ws = (await sql.query('select id from workspaces limit 1')).rows[0].id
if (process.argv[2] === 'fill') {
  const acc = (await sql.query('select id from bank_accounts where workspace_id=$1 limit 1', [ws])).rows[0]?.id
  // Even n become input and odd n output, 30,000 each. The dates cover the 300 days from
  // 2026-01-01, within the range the requests ask for, and the sellers repeat after 500 names,
  // which the transactions and contracts below use too.
  await sql.query(`insert into business_vat_invoices (workspace_id, id, direction, invoice_type, invoice_format, invoice_number, issue_date, seller_name, buyer_name, amount_excl_tax, tax_rate, tax_amount, amount_incl_tax, status)
    select $1, gen_random_uuid(), case when n%2=0 then 'input' else 'output' end, 'vat_special','fully_digital', n::text, date '2026-01-01' + n % 300, '禾木'||n%500, '本公司', 10000, 13, 0, 10000+n, 'normal' from generate_series(1, 60000) n`, [ws])
  await sql.query(`insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, counterparty)
    select $1, gen_random_uuid(), $2, date '2026-01-01' + n % 300, case when n%2=0 then 'debit' else 'credit' end, 10000+n, 'CNY', '禾木'||n%500 from generate_series(1, 100000) n`, [ws, acc])
  const u = (await sql.query('select id from users limit 1')).rows[0].id
  await sql.query(`insert into contracts (workspace_id, id, draft_id, title, contract_type, party_a, party_b, currency, auto_renewal, renewal_notice_days, alert_days, status, extraction, created_by, created_at, updated_at)
     select $1, gen_random_uuid(), gen_random_uuid(), '合同'||n, 'other', 'a', '禾木'||n%500, 'CNY', false, 30, '{}', 'active', '{}', $2, now(), now() from generate_series(1,20000) n`, [ws, u])
  // Renews the planner's statistics after the bulk inserts. VACUUM can't run inside a transaction,
  // so the inserts aren't wrapped in one.
  await sql.query('vacuum analyze')
}
const period = (await sql.query('select id from accounting_periods where workspace_id=$1 order by start_date desc limit 1', [ws])).rows[0]?.id
const accountId = (await sql.query(`select id from accounts where workspace_id=$1 and code='1002'`, [ws])).rows[0]?.id
const headers = { authorization: `Bearer ${login.accessToken}`, 'x-workspace-id': ws, 'content-type': 'application/json' }
/**
 * One string serves every GET, so it carries the same range under several parameter names.
 */
const query = `start_date=2026-01-01&end_date=2026-12-31&from=2026-01-01&to=2026-12-31&period_id=${period}&account_id=${accountId}&year=2026&date_from=2026-01-01&date_to=2026-12-31&report_type=balance_sheet`
const out: string[] = []
const body = { p_workspace_id: ws, p_period_id: period, period_id: period, start_date: '2026-01-01', end_date: '2026-12-31', date_from: '2026-01-01', date_to: '2026-12-31', direction: 'input', year: 2026, account_id: accountId, as_of_date: '2026-12-24', p_start_date: '2026-01-01', p_end_date: '2026-12-31' }
for (const { endpoint } of routes) {
  const reads = endpoint.method === 'GET' || ('isLogged' in endpoint, endpoint.act === undefined && endpoint.method === 'POST' && !/auth|logout|agent|mail/.test(endpoint.path))
  if (!reads || endpoint.reply.kind === 'stream') continue
  // The named parameters go first: the last pattern puts the period's id in place of whatever is
  // left.
  const path = endpoint.path.replace(':workspace_id', ws).replace(':id', accountId).replace(/:\w+/g, period)
  for (let k = 0; k < 2; k++) {
    // Marks where the output of this request begins.
    const before = said.length
    const t = performance.now()
    // A failed request becomes status 0 with the error as its text, so the loop goes on.
    const answer = await fetch(`${url}${path}${endpoint.method === 'GET' ? `?${query}` : ''}`, { method: endpoint.method, headers, ...(endpoint.method === 'POST' && { body: JSON.stringify(body) }) }).catch((e) => ({ status: 0, text: async () => String(e) }))
    const text = await answer.text()
    // Gives log lines time to arrive through the pipe. The pause counts in the printed
    // milliseconds.
    await new Promise((r) => setTimeout(r, 30))
    // A halt of 120 milliseconds shows as 120, or as 120? when its log line names no cause.
    const halts = said.slice(before).split('\n').filter((l) => l.includes('"halt"')).map((l) => { const h = JSON.parse(l); return `${h.milliseconds}${h.cause ? '' : '?'}` })
    if (halts.length || answer.status >= 500) out.push(`${halts.join(',').padEnd(12)} ${(performance.now() - t).toFixed(0)} ms ${answer.status} ${(text.length / 1000).toFixed(0)}k ${endpoint.route}`)
  }
}
console.log(out.join('\n'))
child.kill('SIGTERM')
await sql.end()
process.exit()
