/*
 * Tests the help centre from a reader's request to what operators get to see, against one house
 * that the tests share. Built pages are written to a temporary folder and read through helpCentre,
 * while forms, searches and admin calls go through the routes of the house. Rows stay from one
 * test to the next, so later tests clear them or allow for them. Forms and searches answer with a
 * redirect, whose location is opened to see the page that a reader would get.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { publishedPlaces } from '#domain/site/help-centre.ts'
import { eraseAccount } from '../account/index.ts'
import { clientFiles } from '../core/http/client-files.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { openHouse } from '../testing/house.ts'
import { temporaryFolder } from '../testing/temporary-folder.ts'
import { helpCentre } from './centre.ts'
import { cleanKeptSearches } from './searches.ts'

/**
 * The bare address of docs.example.com counts as a first page of the help centre, while that of
 * app.example.com does not.
 */
const house = await openHouse({ HELP_HOST: 'docs.example.com' })
const editor = await house.operator('content:read', 'content:manage')

const built = temporaryFolder('help')
afterAll(() => built.remove())
const link = '<a href="/guides/ledger.html#part-1">账簿</a>'
for (const [path, content] of [
  ['guides/index.html', publishedPlaces.guides + publishedPlaces.links],
  ['guides/ledger.html', '<input type="hidden" name="site" value="main" />'],
  ['reference/faq.html', publishedPlaces.faqs],
  ['search.html', `<input name="q" />${publishedPlaces.found}`],
  ['index.html', 'the client'],
] as const) {
  const file = join(built.path, path)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, link + content)
}
const centre = helpCentre(house.service, clientFiles(built.path, house.service.settings))
/**
 * A path gets the host of the app, and a whole address keeps its own, which is how HELP_HOST is
 * tried. Nothing follows helpCentre here, so a request that it passes on ends in a 404, and
 * undefined means that it left the page alone.
 */
const open = async (path: string) => {
  const answer = await centre.request(path.startsWith('/') ? `https://app.example.com${path}` : path)
  return answer.status === 404 ? undefined : answer.text()
}

/**
 * The accept header makes a refusal come back as a page, and the user agent is part of what tells
 * one visitor from another when votes are counted.
 */
const sendForm = (path: string, fields: Record<string, string>, device = 'a browser') =>
  house.request(`POST /api/public/help/${path}`, undefined, String(new URLSearchParams(fields)), {
    'content-type': 'application/x-www-form-urlencoded',
    accept: 'text/html',
    'user-agent': device,
  })

const create = async (path: string, body: object) =>
  (await house.request(`POST /api/admin/${path}`, editor, { sort_order: 0, is_published: true, ...body })).body
const addFaq = async (more: object = {}): Promise<string> => {
  const faq = {
    question: '怎么反结账？',
    answer: '<b>先</b>重新开启期间。',
    category: '期末',
    site_key: 'main',
    is_popular: false,
  }
  return (await create('help/faqs', { ...faq, ...more })).faq.id
}
const faqNow = async (id: string) =>
  (await house.request('GET /api/admin/help/faqs', editor)).body.faqs.find((faq: { id: string }) => faq.id === id)

it('adds to the built pages what is published for the site in the address', async () => {
  await addFaq()
  await addFaq({ question: '香港的问题', site_key: 'hk' })
  await addFaq({ question: '还没写完', is_published: false })
  const guide = { category: '入门', description: '简介', duration: '5分钟', icon: 'Book', url: 'https://example.com/a' }
  await create('help/guides', { ...guide, title: '第一次结账', site_key: 'main' })
  const links = { category: 'Tax', summary: '', url: 'https://example.com/b', tags: [] }
  await create('doc-articles', { ...links, title: '公告' })

  const faqs = await open('/reference/faq.html')
  expect(faqs).toContain('怎么反结账？')
  expect(faqs).toContain('&lt;b&gt;先&lt;/b&gt;')
  expect(faqs).not.toMatch(/香港的问题|还没写完/)
  expect(await open('/reference/faq.html?site=hk')).toMatch(/香港的问题/)
  // Guides have to come before links, as their markers do in the built page. The second address
  // has no path and shows the same rows.
  for (const start of ['/guides/index.html', 'https://docs.example.com/'])
    expect(await open(start)).toMatch(
      /href="https:\/\/example.com\/a".*第一次结账[\s\S]*href="https:\/\/example.com\/b".*公告/,
    )
})

it('keeps the site of the reader in links and forms, and leaves all other files alone', async () => {
  const page = await open('/guides/ledger.html?site=hk')
  expect(page).toContain('href="/guides/ledger.html?site=hk#part-1"')
  expect(page).toContain('name="site" value="hk"')
  // Each of these goes on for a reason: the first two are read for main, to which xx falls back,
  // the two start pages have no rows to add for main, and the last was never built.
  for (const path of [
    '/guides/ledger.html',
    '/guides/ledger.html?site=xx',
    '/',
    '/index.html',
    '/missing.html?site=hk',
  ])
    expect(await open(path), path).toBeUndefined()
})

it('counts the last vote of each visitor, also when its question is gone', async () => {
  const id = await addFaq()
  const vote = (is_helpful: string, device?: string) =>
    sendForm(`faqs/${id}/votes`, { site: 'main', is_helpful, comment: '看不懂' }, device)
  // Both votes come from one browser on one network, so they end in a single row. The next vote
  // turns that row to not helpful, and the other browser adds a second one, hence 1 and 1 below.
  await Promise.all([vote('true'), vote('true')])
  const last = await vote('false')
  await vote('true', 'another one')
  expect(last.status).toBe(303)
  expect(last.headers.get('location')).toBe(`/reference/faq.html?site=main&open=${id}&sent=vote#faq-${id}`)
  expect(await open(last.headers.get('location') ?? '')).toContain('感谢您的反馈')
  for (let count = 0; count < 2; count++) await house.request(`GET /api/public/help/faqs/${id}/seen`)
  expect(await faqNow(id)).toMatchObject({ helpful_count: 1, not_helpful_count: 1, view_count: 2 })
  await house.request(`DELETE /api/admin/help/faqs/${id}`, editor)
  const { feedback } = (await house.request('GET /api/admin/help/feedback', editor)).body
  // Votes outlive their question: both rows are still listed, just without its text.
  expect(feedback).toHaveLength(2)
  expect(feedback[0]).not.toHaveProperty('question')
  expect((await vote('true')).status).toBe(404)
})

it('finds built and published texts, and tells operators what was looked for in vain', async () => {
  await addFaq({ question: '怎么打印凭证封面？' })
  const search = async (q: string, site = 'main') => {
    const { headers } = await house.request(`GET /api/public/help/search?${new URLSearchParams({ q, site })}`)
    return open(headers.get('location') ?? '')
  }
  expect(await search('打印凭证封面')).toMatch(/<input name="q" value="打印凭证封面"[\s\S]*怎么打印凭证封面？/)
  expect(await search('录入凭证')).toContain('/guides/new-voucher.html')
  // The first two differ by outer spaces alone, which are trimmed, so they count as one word
  // searched twice. The brackets and the quote also try the escaping in the page.
  for (const words of ['<砍头息>', ' <砍头息> ', 'VAT"退税']) expect(await search(words)).toContain('没有找到')
  expect(await search('<砍头息>', 'hk')).not.toContain('<砍头息>')
  const analytics = async () => (await house.request('GET /api/admin/help/search-analytics', editor)).body
  expect((await analytics()).zero_result_queries).toEqual([
    { site_key: 'main', query: '<砍头息>', search_count: 2 },
    { site_key: 'hk', query: '<砍头息>', search_count: 1 },
    { site_key: 'main', query: '…退税', search_count: 1 },
  ])
  // From here on the words do find something. Moving the kept rows back a day gives the next
  // search a row of its own, so the list of searches in vain shrinks from 3 to 2, while the total
  // for these words grows from 2 to 3.
  await addFaq({ question: '砍头息怎么入账？' })
  await house.superuser.query('update help_searches set day = day - 1')
  await search('<砍头息>')
  expect((await analytics()).zero_result_queries).toHaveLength(2)
  expect((await analytics()).top_queries[0]).toEqual({ site_key: 'main', query: '<砍头息>', search_count: 3 })
})

it('shows operators no names that were looked for, nor any that an earlier version has kept', async () => {
  await house.superuser.query('delete from help_searches')
  // A published question with both names must not make them readable, as published texts are no
  // source of known words.
  await addFaq({ question: '王丽丽、李志强是谁？' })
  const look = (q: string) => house.request(`GET /api/public/help/search?${new URLSearchParams({ q })}`)
  // Names are cut to … and traditional signs become simplified ones, so the first two end as the
  // same word, counted 2 times. The name alone and the telephone number leave no row.
  for (const words of ['王丽丽被裁员', '李志强被裁員', '王丽丽', '138 0013 8000']) await look(words)
  const kept = async () =>
    (await house.superuser.query('select word, sum(count)::int as times from help_searches group by word')).rows
  expect(await kept()).toEqual([{ word: '…被裁员', times: 2 }])

  // Puts in words as they were typed, each with a count of 3. Cleaning turns the first two into
  // …被裁员, which makes 2 + 3 + 3 = 8, and drops the third.
  await house.superuser.query(
    `insert into help_searches (site_key, day, word, count, is_in_vain)
     select 'main', day, typed, 3, true from help_searches, unnest('{王丽丽被裁员,李志强被裁员,张伟}'::text[]) typed`,
  )
  await house.superuser.query(`update jobs set due_at = '2026-01-01' where kind = $1`, [cleanKeptSearches.name])
  await runJobsDue(house.service, [cleanKeptSearches])
  expect(await kept()).toEqual([{ word: '…被裁员', times: 8 }])
})

const message = {
  site: 'hk',
  category: 'bug',
  subject: '不能打印',
  description: '点了没反应',
  contact_email: 'Ann@Example.com ',
}
const tickets = async (query = '') => (await house.request(`GET /api/admin/help/tickets${query}`, editor)).body.tickets

it('takes a message once, and mails each new reply to its sender', async () => {
  for (const sent of await Promise.all([sendForm('tickets', message), sendForm('tickets', message)]))
    expect(await open(sent.headers.get('location') ?? '')).toContain('反馈已收到')
  const [ticket, ...others] = await tickets()
  expect(others).toEqual([])
  expect(ticket).toMatchObject({ site_key: 'hk', status: 'open', contact_email: 'ann@example.com' })
  const handle = (body: object) => house.request(`PUT /api/admin/help/tickets/${ticket.id}`, editor, body)
  // Two of the four changes carry the reply, but its text is the same in both, so one mail goes
  // out. Closing without a reply keeps the one that is there.
  await handle({ status: 'in_progress' })
  await handle({ status: 'in_progress', admin_reply: '请更新浏览器。' })
  await handle({ status: 'resolved', admin_reply: '请更新浏览器。' })
  const after = await handle({ status: 'closed' })
  expect(after.body.ticket).toMatchObject({ status: 'closed', admin_reply: '请更新浏览器。' })
  expect(await tickets('?status=open')).toEqual([])
  const mails = await house.superuser.query(`select text from outbox where recipient = 'ann@example.com'`)
  expect(mails.rows).toEqual([{ text: expect.stringContaining('请更新浏览器。') }])
})

it('forgets the address of whoever closes their account', async () => {
  const person = await house.person('bo@example.com')
  // Subject and description equal those of the earlier message, but the other address makes this a
  // ticket of its own.
  await sendForm('tickets', { ...message, contact_email: 'bo@example.com' })
  await house.database.transact({ userId: person.id }, (db) => eraseAccount(db, person.id, house.clock.now))
  expect((await tickets())[0]).not.toHaveProperty('contact_email')
})

it('says on a page what is wrong with a form, and when it is too much', async () => {
  const refused = await sendForm('tickets', { ...message, subject: ' ' })
  expect(refused.status).toBe(422)
  expect(refused.body).toMatch(/<h1>未能提交<\/h1>[\s\S]*请填写标题/)
  // The number in the subject keeps one message from passing as a repetition of another. With 20
  // messages allowed an hour, at least 5 of 25 are refused, and earlier ones may have used up part
  // of the 20.
  const answers = await Promise.all(
    Array.from({ length: 25 }, (_, place) => sendForm('tickets', { ...message, subject: `第 ${place} 条` })),
  )
  expect(answers.filter(({ status }) => status === 429).length).toBeGreaterThan(4)
})
