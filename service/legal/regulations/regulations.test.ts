/*
 * Runs the path of a regulation change from end to end: a page is fetched, compared and kept, then
 * decided on by an operator, and finally felt in knowledge entries, tax returns and submissions. A
 * local HTTP server stands in for the official sites, and `pages` says what it answers for each
 * path. The database, the clock and that server are shared by all tests in order. Sources are
 * emptied before each test, but the clock is not reset, so tests that move it far put it back
 * themselves.
 */
import { once } from 'node:events'
import { createServer, request } from 'node:http'
import { afterAll, beforeEach, expect, it } from 'vitest'
import { accountingDay, momentOf } from '#domain/dates.ts'
import type { Transact } from '../../core/http/serve.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import type { Connection } from '../../core/outside/public-fetch.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { replaceEntriesDaily } from '../knowledge/entries.ts'
import { checkDueSources, checkSource } from './check-source.ts'
import { acceptSubmission } from './review-submissions.ts'

const house = await openHouse()
/**
 * Holds the rights for both kinds of conversion; tests about missing rights or a second person
 * create their own operator.
 */
const editor = await house.operator('knowledge:read', 'knowledge:manage', 'rules:manage')
const base = '/api/admin/regulation-sources'
/**
 * Gives the checks the same kind of transaction runner that they get in service, with the house's
 * clock as its time.
 */
const transact: Transact = (work) => house.service.database.transact({ now: house.service.now() }, work)

/**
 * Tests alter or extend these lines to make a new version; the 1% in the second is the figure that
 * changes.
 */
const rules = [
  '一、对月销售额10万元以下（含本数）的增值税小规模纳税人，免征增值税。',
  '二、小规模纳税人适用3%征收率的应税销售收入，减按1%征收率征收增值税。',
  '三、本公告执行至2027年12月31日，此前已征的税款可以抵减以后月份的应纳税款。',
]
/**
 * Goes up with each article built, so menu, counter and footer differ even when title and lines
 * are the same: the first shows day 1, 7 views and visitor 1000, the second day 2, 14 and 2000.
 */
let visits = 0
const article = (
  title: string,
  lines: readonly string[],
) => `<!doctype html><html><head><title>${title}_国家税务总局</title></head>
  <body><div class="nav"><a href="/">首页</a><a href="/news">今日要闻 12月${++visits}日</a></div>
  <div class="article"><h1>${title}</h1><p>浏览次数：${visits * 7}</p>${lines.map((line) => `<p>${line}</p>`).join('')}</div>
  <div class="footer">您是第 ${visits * 1000} 位访问者</div></body></html>`

/**
 * A string is served as HTML, a number is sent as a bare status, and a path that isn't here
 * answers 404.
 */
const pages = new Map<string, string | number>()
/**
 * While this is pending the server holds back each answer; undefined or settled, it lets them
 * through.
 */
let whenever: Promise<unknown> | undefined
const site = createServer(async (asked, response) => {
  await whenever
  const page = pages.get(asked.url ?? '')
  if (typeof page === 'string') response.setHeader('content-type', 'text/html; charset=utf-8').end(page)
  else response.writeHead(page ?? 404).end()
}).listen(0, '127.0.0.1')
// Port 0 lets the system choose a free port, which is known only once the server listens.
await once(site, 'listening')
afterAll(() => void site.close())
const { port } = site.address() as { port: number }
/**
 * Sends a request for any host to the local server and keeps only the path, so sources can carry
 * real official addresses without being contacted. The signal is passed on so that a check's time
 * limit still ends the request.
 */
const connect: Connection = ({ pathname }, signal) =>
  new Promise((resolve, reject) => {
    request({ host: '127.0.0.1', port, path: pathname, agent: false, signal }, resolve).on('error', reject).end()
  })

const check = (id: string) => checkSource(house.service, transact, id, { connect })
let sources = 0
/**
 * Writes to the table directly, which allows any mode and place. The plain address gets the
 * numbered name appended, so it differs between sources even when they share a path.
 */
async function addSource(path: string, mode = 'direct_article', place = 'CN'): Promise<string> {
  const url = `https://www.gov.cn${path}`
  const { rows } = await house.superuser.query(
    `insert into regulation_sources (id, name, source_owner, jurisdiction, coverage_categories, source_url, plain_url, discovery_mode, due_at)
     values (gen_random_uuid(), $1, '国家税务总局', $2, '{tax}', $3, $3 || $1, $4, '2026-01-01') returning id`,
    [`来源 ${++sources}`, place, url, mode],
  )
  return rows[0].id
}
/**
 * Newest first, as the list sorts them, so index 0 is the latest change.
 */
const changesOf = async (status = 'pending_review') =>
  (await house.request(`GET ${base}/candidates?status=${status}&page_size=100`, editor)).body.candidates
const sourceWith = async (id: string) =>
  (await house.request(`GET ${base}?page_size=100`, editor)).body.sources.find((one: { id: string }) => one.id === id)

// The cascade also empties the tables that refer to the sources, so no change of an earlier test
// is left pending.
beforeEach(async () => {
  pages.clear()
  await house.superuser.query('truncate regulation_sources cascade')
})

it('makes one change of a new text, shows both versions where they differ, and none of counters and menus', async () => {
  const id = await addSource('/notice.html')
  pages.set('/notice.html', article('关于增值税减免的公告', rules))
  expect(await check(id)).toEqual({ changed: true })
  pages.set('/notice.html', article('关于增值税减免的公告', rules))
  // The page was built anew, so its counters differ, yet the same article text makes no second
  // change.
  expect(await check(id)).toEqual({ changed: false })
  // A minute apart, the two changes have a definite order in the list.
  house.clock.now = new Date(house.clock.now.getTime() + 60_000)
  // The second line is altered and a fourth is added. An altered line counts on both sides, which
  // makes two lines added and one removed.
  const newer = [
    rules[0] ?? '',
    (rules[1] ?? '').replace('减按1%', '减按2%'),
    rules[2] ?? '',
    '四、本公告由税务总局负责解释。',
  ]
  pages.set('/notice.html', article('关于增值税减免的公告', newer))
  expect(await check(id)).toEqual({ changed: true })

  // The later change comes first.
  const [second, first] = await changesOf()
  expect(first).toMatchObject({
    previous_body_preview: null,
    diff_removed_lines: 0,
    suggested_question: '《关于增值税减免的公告》有哪些规定？',
    suggested_answer: expect.stringContaining(rules.join('\n')),
    fetched_url: 'https://www.gov.cn/notice.html',
  })
  expect(first.body_preview).not.toMatch(/首页|浏览|访问者/)
  expect(second).toMatchObject({ diff_added_lines: 2, diff_removed_lines: 1 })
  expect(second.previous_body_preview).toContain('减按1%')
  // The unchanged third line lies between the two differences and is kept as their surroundings,
  // so the pattern has to allow for text in between.
  expect(second.body_preview).toMatch(/减按2%[\s\S]*四、/)
  expect(await sourceWith(id)).toMatchObject({ consecutive_failures: 0, last_articles_accepted_count: 1 })
})

// Of the five links three count: the one to another host and the one to the home page are left
// out. `b.html` is relative to `/list/`, hence its path below.
it('reads the articles that a page lists, though one of them is broken', async () => {
  const id = await addSource('/list/', 'html_index')
  pages.set(
    '/list/',
    `<html><body><a href="/a.html">关于小规模纳税人的第一号公告</a><a href="b.html">关于小规模纳税人的第二号公告</a>
     <a href="/gone.html">已经不存在的一篇政策文章</a><a href="https://example.com/c.html">别处的一篇很长的文章</a><a href="/">首页</a></body></html>`,
  )
  pages.set('/a.html', article('第一号公告', rules))
  pages.set('/list/b.html', article('第二号公告', rules.toReversed()))
  expect(await check(id)).toEqual({ changed: true })
  // The third listed article answers 404, so it is discovered but not accepted, and the check
  // still succeeds.
  expect(await sourceWith(id)).toMatchObject({ last_articles_discovered_count: 3, last_articles_accepted_count: 2 })
  // Now each listed article fails. The first refusal is passed on, so the message speaks of the
  // site's status and not of missing text.
  for (const path of ['/a.html', '/list/b.html']) pages.set(path, 500)
  await expect(check(id)).rejects.toThrow('官方网站返回状态')
})

// The last column is the kind of failure to be recorded: `fetching` when no page came, `parsing`
// when one came without a recognizable article.
it.each([
  ['moves', 302, 'fetching'],
  ['is out of order', 500, 'fetching'],
  ['has no text', '<html><body><a href="/">首页</a></body></html>', 'parsing'],
  ['is made of nothing but tags', '<div>'.repeat(200_000), 'parsing'],
  ['hides its text deep down', '<div>'.repeat(1000) + article('公告', rules.toReversed()), 'parsing'],
])('counts one failure of a page that %s, and keeps what was there', async (_, page, kind) => {
  // A good check comes first, so there is a change and a time of success that the failure could
  // wrongly touch.
  const id = await addSource('/notice.html')
  pages.set('/notice.html', article('公告', rules))
  await check(id)
  pages.set('/notice.html', page)
  await expect(check(id)).rejects.toThrow()
  expect(await sourceWith(id)).toMatchObject({ consecutive_failures: 1, last_article_success_at: expect.any(String) })
  const { body } = await house.request(`GET ${base}/health`, editor)
  // The one pending candidate is the change from the good check.
  expect(body.summary).toMatchObject({
    stale_sources: 1,
    fetch_failures: kind === 'fetching' ? 1 : 0,
    parsing_failures: kind === 'parsing' ? 1 : 0,
    pending_candidates: 1,
  })
})

it('lets one of two check a source, frees it after a crash, and waits longer after many failures', async () => {
  const id = await addSource('/notice.html')
  pages.set('/notice.html', article('公告', rules))
  // Holding the page back makes the outcome certain: the one with the lease can't finish, so the
  // first to settle is the one refused. Without that, the first check could end before the second
  // asks, and both would succeed.
  const both = [check(id), check(id)]
  // The page comes once one of them has given up.
  whenever = Promise.race(both.map((one) => one.catch(() => undefined)))
  const ends = await Promise.allSettled(both)
  expect(ends.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  // Sets the end of a lease by hand, as a crashed check would leave it. The house's date is 23
  // December 2026, so the 24th still blocks and the 22nd has run out.
  const lease = (until: string) =>
    house.superuser.query('update regulation_sources set leased_until = $2 where id = $1', [id, until])
  await lease('2026-12-24')
  await expect(check(id)).rejects.toThrow('正在抓取')
  await lease('2026-12-22')
  await check(id)

  // With no pages each check meets a 404. A check asked for directly doesn't look at `due_at`, so
  // seven can follow at once.
  pages.clear()
  const pauses: number[] = []
  for (let turn = 0; turn < 7; turn++) {
    await expect(check(id)).rejects.toThrow()
    const { rows } = await house.superuser.query(
      'select extract(epoch from due_at - last_checked_at)::int / 3600 as hours from regulation_sources where id = $1',
      [id],
    )
    pauses.push(rows[0].hours)
  }
  // Up to the fourth failure the pause is the plain 24 hours; then it doubles with each one: 24 ×
  // 2 for the fifth, × 4 for the sixth, × 8 for the seventh.
  expect(pauses).toEqual([24, 24, 24, 24, 48, 96, 192])
})

it('begins with the lists of official pages, and says so where one lists nothing', async () => {
  // The job adds the directory's sources, but none is due yet: they show no check and no failure,
  // and no real site is asked.
  await runJobsDue(house.service, [checkDueSources])
  const { body } = await house.request(`GET ${base}`, editor)
  expect(body.sources.length).toBeGreaterThan(4)
  for (const source of body.sources)
    expect(source).toMatchObject({ discovery_mode: 'html_index', last_checked_at: null, consecutive_failures: 0 })

  // A page that fills itself by script has no links in its HTML, which counts as a parsing
  // failure.
  const id = await addSource('/portal.html', 'html_index')
  pages.set('/portal.html', '<html><body><div id="app"></div></body></html>')
  await expect(check(id)).rejects.toThrow('该列表页没有可识别的文章链接')
  expect((await house.request(`GET ${base}`, editor)).body.sources[0]).toMatchObject({ id, last_failure: 'parsing' })
})

/**
 * Has neither place nor official page, since a conversion takes both from the change.
 */
const knowledge = {
  category: 'tax',
  question: '小规模纳税人减按几个点征收？',
  answer: '减按 1%。',
  legal_basis: '公告第二条',
  effective_date: '2026-01-01',
  tags: [],
}
/**
 * The rate carries the rounding error of 5.6 / 100 in floating point and is expected to be stored
 * as 0.056. The sample fits that: 33.5 × 0.056 = 1.876.
 */
const rule = {
  rule_type: 'vat_rate',
  name: '小规模纳税人 5.6%',
  scope: { jurisdiction: 'CN-ZJ' },
  conditions: [{ field: 'taxpayer_type', operator: 'eq', value: 'small_scale' }],
  calculation: { type: 'percentage', rate: 0.055999999999999994 },
  effective_from: '2027-01-01',
  priority: 50,
  authority_title: '公告',
  authority_reference: '第二条',
  deterministic_fixtures: [
    { name: '来源变更验证样例', base_amount: 33.5, context: { taxpayerType: 'small_scale' }, expected_amount: 1.876 },
  ],
  change_reason: '来源变更',
}
/**
 * Gives a change from a source in Zhejiang, so tests can tell its place from the national one.
 */
async function newChange(): Promise<string> {
  const id = await addSource('/notice.html', 'direct_article', 'CN-ZJ')
  pages.set('/notice.html', article('公告', rules))
  await check(id)
  return (await changesOf())[0].id
}
const decide = (id: string, decision: string, body?: object, who = editor) =>
  house.request(`POST ${base}/candidates/${id}/${decision}`, who, body)

it('hands a change off once as an entry and once as a rule, with its own place and page', async () => {
  const id = await newChange()
  // Sent together, both reach for the same locked change; the second waits, then finds the entry
  // and gets 409.
  const drafts = await Promise.all([decide(id, 'convert', knowledge), decide(id, 'convert', knowledge)])
  expect(drafts.map(({ status }) => status).sort()).toEqual([200, 409])
  expect(drafts.find(({ status }) => status === 200)?.body.item).toMatchObject({
    review_status: 'draft',
    is_published: false,
    jurisdiction: '浙江省',
    authority_reference: 'https://www.gov.cn/notice.html',
  })
  // May manage knowledge but not rules, which is enough to convert but not to propose a rule.
  const reader = await house.operator('knowledge:manage')
  const named = { ...rule, rule_key: 'vat.from.change' }
  expect((await decide(id, 'propose-rule', named, reader)).status).toBe(403)
  // A refused draft writes nothing, so the next attempt still creates version 1.
  expect((await decide(id, 'propose-rule', { ...named, rule_key: 'x' })).status).toBe(422)
  // The change already became an entry, which doesn't stand in the way of a rule; only a second
  // rule from it is refused.
  expect((await decide(id, 'propose-rule', named)).body).toMatchObject({ rule: { version_number: 1 } })
  expect((await decide(id, 'propose-rule', named)).status).toBe(409)
  // Read from the table itself, to see the rate exactly as it is stored.
  const { rows } = await house.superuser.query(
    `select calculation ->> 'rate' as rate, jurisdiction, authority_url, status from tax_rule_versions
     where rule_id = (select id from tax_rules where rule_key = 'vat.from.change')`,
  )
  expect(rows).toEqual([
    { rate: '0.056', jurisdiction: 'CN-ZJ', authority_url: 'https://www.gov.cn/notice.html', status: 'draft' },
  ])
  expect((await decide(id, 'dismiss')).status).toBe(409)
  expect((await changesOf('converted'))[0]).toMatchObject({
    id,
    kb_review_status: 'draft',
    executable_rule_status: 'draft',
  })
})

it('carries a change of law from the official page into the returns of its periods, and into no earlier one', async () => {
  // A company with a confirmed location and 400,000 of income in the last quarter of 2026, booked
  // before the law changes.
  const company = await house.owner()
  await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, {
    registered_address: '四川省成都市锦江区春熙路 1 号',
  })
  await house.request(`POST /api/workspaces/${company.workspaceId}/tax-location/confirm`, company)
  await bookkeeperOf(house).book(company, '1002', '5001', '400000', '2026-12-20')

  const source = await addSource('/rate.html')
  pages.set('/rate.html', article('公告', rules))
  await check(source)
  // A national source gains a line with the new rate from 2027, which makes the change that the
  // rest of the test follows.
  pages.set('/rate.html', article('公告', [...rules, '四、自2027年1月1日起，减按2%征收率征收增值税。']))
  house.later(60_000)
  await check(source)
  const [change] = await changesOf()
  // Uses the key of a rule that already exists, so the proposal amends it. The sample computes
  // 100,000 × 0.02 = 2000.
  const amended = {
    ...rule,
    rule_key: 'vat.small-scale.rate.1',
    name: '小规模纳税人减按2%征收',
    calculation: { type: 'percentage', rate: 0.02 },
    deterministic_fixtures: [
      { name: '', base_amount: 100_000, context: { taxpayerType: 'small_scale' }, expected_amount: 2000 },
    ],
  }
  // A change from a provincial source can't amend a rule that applies nationwide. `change` was
  // picked before this one was made, so it still means the national one.
  const elsewhere = await decide(await newChange(), 'propose-rule', amended)
  expect([elsewhere.status, elsewhere.body.message]).toEqual([422, expect.stringContaining('适用于全国')])
  const { body } = await decide(change.id, 'propose-rule', amended)
  const { id, version_number: proposed } = body.rule

  // A second person, because one operator submits the version and another approves and publishes
  // it.
  const reviewer = await house.operator('rules:read', 'rules:manage')
  // The rule's own description still tells of the old rate.
  const { body: described } = await house.request(`PUT /api/admin/tax-rules/${id}`, reviewer, {
    ...amended,
    conditions: [{ field: 'taxpayer_type', operator: 'in', value: ['small_scale', 'individual'] }],
    priority: 80,
    authority_url: 'https://www.chinatax.gov.cn/a',
    description: '适用3%征收率的应税销售收入，减按2%征收率征收增值税',
    version_number: proposed,
  })
  // The number comes from the answer to the edit, so the steps below act on the version as edited.
  const { version_number } = described
  const step = (name: string, who: typeof editor) =>
    house.request(`POST /api/admin/tax-rules/${id}/${name}`, who, { version_number })
  await step('submit-review', editor)
  await step('approve', reviewer)
  // Published in December 2026 but effective from 2027, so the rate in force is still 1%. The
  // answer also names the figures and entries that the new rate makes outdated.
  expect((await step('publish', reviewer)).body).toMatchObject({
    status: 'published',
    calculation_in_force: { rate: 0.01 },
    conditions: [{ field: 'taxpayer_type', operator: 'in', value: ['small_scale', 'individual'] }],
    priority: 80,
    outdated: {
      figures: ['1%', '2027 年 12 月 31 日'],
      entries: [
        { question: '小规模纳税人销售额多少可以免征增值税？' },
        { question: '小规模纳税人的增值税征收率是多少？' },
      ],
    },
  })

  const begin = house.clock.now
  const kb = '/api/admin/compliance-kb'
  // Moves the clock to ten in the morning of a day in China, takes a token issued at that time,
  // and reads the queue of entries overdue for review.
  const at = async (day: string) => {
    house.clock.now = new Date(`${day}T10:00:00+08:00`)
    const token = await house.tokenFor(editor.id)
    const ask = (route: string, body?: object) => house.request(route, { ...editor, token }, body)
    const { items } = (await ask(`GET ${kb}?queue=overdue_review`)).body
    return { ask, items, overdue: items.map(({ question }: { question: string }) => question) }
  }
  const [limit, rate] = ['小规模纳税人销售额多少可以免征增值税？', '小规模纳税人的增值税征收率是多少？']
  // On the last day of the old rate nothing is overdue; a day later both entries are.
  expect((await at('2026-12-31')).overdue).toEqual([])
  const { ask, items, overdue } = await at('2027-01-01')
  expect(overdue).toEqual([limit, rate])
  // Looked at, and right as it stands.
  await ask(`PUT ${kb}/${items[0].id}`, { question: limit })
  // Reviewing and publishing the entry again takes it off the queue, while the other stays.
  for (const act of ['review', 'publish']) await ask(`POST ${kb}/${items[0].id}/${act}`)
  expect((await at('2027-01-01')).overdue).toEqual([rate])

  // By April both quarters have ended. The company needs a token of that time as well.
  house.clock.now = new Date('2027-04-10T10:00:00+08:00')
  const later = { ...company, token: await house.tokenFor(company.id) }
  await bookkeeperOf(house).book(later, '1002', '5001', '500000', '2027-02-10')
  // Returns the tax due with the name of the rule that computed it, so a right amount from the
  // wrong rule would show.
  const payable = async (fiscal_year: number, period_number: number) => {
    const asked = { form_type: 'vat_small_scale', fiscal_year, period_number }
    const { body: form } = await house.request('POST /api/tax-filing-forms/generate', later, asked)
    return [form.form_data.tax_payable, form.rule.name]
  }
  // The fourth quarter of 2026 gives 400,000 × 1% = 4000, the first of 2027 gives 500,000 × 2% =
  // 10,000.
  const returns = [await payable(2026, 4), await payable(2027, 1)]
  // Put back before the comparison, so a failed one doesn't leave later tests in April.
  house.clock.now = begin
  expect(returns).toEqual([
    ['4000.00', '小规模纳税人减按1%征收'],
    ['10000.00', '小规模纳税人减按2%征收'],
  ])
})

// The columns are the day the new entry takes effect and the day on which the old one is archived;
// the house's own date is 23 December 2026.
it.each([
  ['as soon as that is published', '2026-01-01', '2026-12-23'],
  ['on the first day of the new law', '2027-01-01', '2027-01-01'],
])('archives the entry that a new one replaces %s', async (_, effective_date, day) => {
  const kb = '/api/admin/compliance-kb'
  const publish = async (id: string) => {
    await house.request(`POST ${kb}/${id}/review`, editor)
    return house.request(`POST ${kb}/${id}/publish`, editor)
  }
  const old = (await decide(await newChange(), 'convert', knowledge)).body.item.id
  // Clears away the first source with its change; the entry made from it stays and is the one to
  // be replaced.
  await house.superuser.query('truncate regulation_sources cascade')
  // The old entry is still a draft, so it can't be superseded. The refusal leaves the change
  // pending, and it is converted further down.
  const refused = await decide(await newChange(), 'convert', { ...knowledge, supersedes_kb_item_id: old })
  expect(refused.body.message).toContain('不是发布状态')
  await publish(old)
  const replacing = { ...knowledge, effective_date, supersedes_kb_item_id: old }
  const next = await decide((await changesOf())[0].id, 'convert', replacing)
  const entry = async (id: string) =>
    (await house.request(`GET ${kb}?q=减按几个点&page_size=100`, editor)).body.items.find(
      (one: { id: string }) => one.id === id,
    )
  // A draft replacement doesn't yet touch the published entry.
  expect(await entry(old)).toMatchObject({ is_published: true })
  await publish(next.body.item.id)
  const begin = house.clock.now
  // Days are ISO strings, so comparing them as text gives their order. Only the case of 2027
  // enters here: the old entry stays published until the daily job runs on the day itself.
  if (day > accountingDay(begin)) {
    expect((await changesOf('converted'))[0]).toMatchObject({ kb_exclusion_reason: 'not_yet_effective' })
    expect(await entry(old)).toMatchObject({ is_published: true })
    house.clock.now = momentOf(day, 1)
    await runJobsDue(house.service, [replaceEntriesDaily])
    house.clock.now = begin
  }
  expect(await entry(old)).toMatchObject({
    is_published: false,
    review_status: 'archived',
    legacy_superseded_by: { question: knowledge.question },
  })
})

const tickets = '/api/admin/policy-submissions'
/**
 * Each proposal comes from a new owner, who is returned so that a test can read their
 * notifications.
 */
async function propose(path: string) {
  const somebody = await house.owner()
  const url = `https://www.gov.cn${path}`
  const { body } = await house.request('POST /api/policy-submissions', somebody, { url, submitted_title: '减免公告' })
  return { id: body.ticket.id as string, somebody }
}
const acceptance = { jurisdiction: 'CN-ZJ', categories: ['tax' as const], confirmSuspectedDuplicate: false }
/**
 * Calls the function directly rather than by route, since only so can the local connection be
 * passed in.
 */
const accept = (id: string, more: object = {}) =>
  acceptSubmission(house.service, transact, id, { ...acceptance, ...more }, editor.id, { connect })
const statusOf = async (id: string) =>
  (await house.superuser.query('select status from policy_submissions where id = $1', [id])).rows[0].status

it('takes in a proposed page once, whoever accepts it, and asks about one that says much the same', async () => {
  pages.set('/p1.html', article('第一份公告', rules))
  // The first notice with one line more, alike enough to be suspected as a duplicate though title
  // and address differ.
  pages.set('/p2.html', article('转发的公告', [...rules, '特此转发。']))
  const first = await propose('/p1.html')
  // Both are told it was accepted, yet the list below holds a single change.
  expect(await Promise.all([accept(first.id), accept(first.id)])).toEqual(['accepted', 'accepted'])
  expect(await changesOf()).toMatchObject([{ source_name: '第一份公告', jurisdiction: 'CN-ZJ' }])
  const { rows } = await house.superuser.query(
    `select title, jurisdiction from policy_documents where canonical_url = 'https://www.gov.cn/p1.html' and is_published`,
  )
  expect(rows).toEqual([{ title: '第一份公告', jurisdiction: 'CN-ZJ' }])

  const again = await propose('/p2.html')
  expect(await accept(again.id)).toBe('suspected_duplicate')
  const { body } = await house.request(`GET ${tickets}?status=suspected_duplicate`, editor)
  expect(body.tickets).toMatchObject([{ id: again.id, dedup_match: [{ title: '第一份公告' }] }])
  // Confirming lets the same ticket through; once taken in, it can no longer be rejected.
  expect(await accept(again.id, { confirmSuspectedDuplicate: true })).toBe('accepted')
  expect((await house.request(`POST ${tickets}/${again.id}/reject`, editor, {})).body.message).toContain('已收录')
})

it('keeps a ticket whose page cannot be read as it was, and tells whoever proposed it why it was refused', async () => {
  // No page is set for this path, so the fetch meets a 404 and the ticket has to stay pending.
  const { id, somebody } = await propose('/unreadable.html')
  await expect(accept(id)).rejects.toThrow('状态 404')
  expect(await statusOf(id)).toBe('pending')
  const reject = (by: typeof editor, note: string) => house.request(`POST ${tickets}/${id}/reject`, by, { note })
  // The same rejection repeated succeeds without a second effect, as the single notification below
  // shows; another operator with another reason gets 409.
  expect((await reject(editor, '非政策原文页')).status).toBe(200)
  expect((await reject(editor, '非政策原文页')).status).toBe(200)
  expect((await reject(await house.operator('knowledge:manage'), '已有同样的政策')).status).toBe(409)
  const { rows } = await house.superuser.query('select content from notifications where user_id = $1', [somebody.id])
  expect(rows).toEqual([{ content: '减免公告\nhttps://www.gov.cn/unreadable.html\n驳回原因：非政策原文页' }])
})
